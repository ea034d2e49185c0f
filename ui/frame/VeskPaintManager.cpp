#include "ui/frame/VeskPaintManager.h"

#include "core/drawing/AddToImageList.h"
#include "core/text/StringResource.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/MulDiv.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/WinImage.h"
#include "platform/programs/Resources.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Skin.h"
#include "platform/windows/controls/Look.h"
#include "strings/FrameText.h"
#include "ui/frame/theme/CalloutLook.h"
#include "ui/frame/theme/ThemeBitmap.h"
#include "ui/frame/theme/ThemeColors.h"

using jqMap::GdiObject;

namespace {

constexpr std::wstring_view kThemeFace = L"Liberation Sans";
constexpr std::wstring_view kMarkerFace = L"Tahoma";
constexpr int kRegularHeight = -13;
constexpr int kLargePercent = 140;
constexpr int kValueHeight = -14;

constexpr RECT kFrameMargins{6, 6, 6, 6}; // the round corners
constexpr int kSectionCaptionInset = 10;

constexpr int kTrackStart = 3;
constexpr int kZoneMark = 66;
constexpr int kTrackEnd = 164;
constexpr int kScaleLabelGap = 10;
constexpr int kThumbStates = 3;
constexpr UINT kScaleLabels[] = {FrameText::kScaleHouse, FrameText::kScaleBlock, FrameText::kScaleStreet,
                                 FrameText::kScaleDistrict, FrameText::kScaleCity};

LOGFONTW DescribeFont(int height, int weight, std::wstring_view face = kThemeFace) {
    LOGFONTW font{.lfHeight = height, .lfWeight = weight, .lfCharSet = DEFAULT_CHARSET};
    face.copy(font.lfFaceName, LF_FACESIZE - 1);
    return font;
}

GdiObject MakeFont(int height, int weight, std::wstring_view face = kThemeFace) {
    const LOGFONTW font = DescribeFont(height, weight, face);
    return GdiObject(CreateFontIndirectW(&font));
}

HFONT AsFont(const GdiObject& font) {
    return static_cast<HFONT>(font.get());
}

/// The width of the widest and the height of the highest.
SIZE MeasureScaleLabels() {
    const GdiObject font = MakeFont(kRegularHeight, FW_NORMAL);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, font.get());
    SIZE largest{};
    for (const UINT id : kScaleLabels) {
        const std::wstring label = LoadStringResource(id);
        SIZE size{};
        GetTextExtentPoint32W(dc, label.data(), label.size(), &size);
        largest = {std::max(largest.cx, size.cx), std::max(largest.cy, size.cy)};
    }
    DeleteDC(dc);
    return largest;
}

ThemeColors LoadThemeColors() {
    const auto bytes = Platform::ResourceBytes(nullptr, L"THEME", L"INI");
    return ThemeColors({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

} // namespace

struct VeskPaintManager::Theme {
    ThemeColors colours = LoadThemeColors();

    GdiObject largeFont = MakeFont(MulDiv(kRegularHeight, kLargePercent, 100), FW_NORMAL);
    GdiObject largeBoldFont = MakeFont(MulDiv(kRegularHeight, kLargePercent, 100), FW_BOLD);
    GdiObject valueFont = MakeFont(kValueHeight, FW_BOLD);
    GdiObject markerFont = MakeFont(kRegularHeight - 2, FW_BOLD, kMarkerFace);
    GdiObject smallBubbleFont = MakeFont(12, FW_BOLD, kMarkerFace);
    GdiObject oneLetterBubbleFont = MakeFont(16, FW_BOLD, kMarkerFace);
    GdiObject bubbleFont = MakeFont(15, FW_BOLD, kMarkerFace);

    ThemeBitmap onMapFrame{L"VELMONMAPFRAME"};
    ThemeBitmap popupFrame{L"POPUPBARFRAME"};
    ThemeBitmap sliderTrack{L"VELMSCALE"};
    ThemeBitmap sliderThumb{L"VELMSCALETODDLER"};
    SIZE scaleLabel = MeasureScaleLabels();
};

VeskPaintManager::VeskPaintManager() : m_theme(std::make_unique<Theme>()) {
    const auto colour = [this](std::wstring_view key) { return GetThemeColor(L"Palette", key); };
    SetColours({.surface = colour(L"Paper"),
                .bar = colour(L"Face"),
                .line = colour(L"Line"),
                .border = colour(L"Border"),
                .text = colour(L"Text"),
                .mutedText = colour(L"Muted"),
                .disabledText = colour(L"Disabled"),
                .sign = colour(L"Icon"),
                .accent = colour(L"Accent"),
                .pressedAccent = colour(L"AccentPressed"),
                .hover = colour(L"Hover"),
                .pressed = colour(L"Pressed"),
                .checked = colour(L"Selected")});
    SetFont(DescribeFont(kRegularHeight, FW_NORMAL));
}

VeskPaintManager::~VeskPaintManager() = default;

COLORREF VeskPaintManager::GetThemeColor(std::wstring_view section, std::wstring_view key, COLORREF fallback) const {
    return m_theme->colours.Find(section, key).value_or(fallback);
}

COLORREF VeskPaintManager::GetWindowBackColor(bool active) const {
    return active ? GetSysColor(COLOR_WINDOW) : GetThemeColor(L"LumoCustom", L"SearchControlBackground");
}

HFONT VeskPaintManager::GetLargeFont() const {
    return AsFont(m_theme->largeFont);
}

HFONT VeskPaintManager::GetLargeBoldFont() const {
    return AsFont(m_theme->largeBoldFont);
}

HFONT VeskPaintManager::GetValueFont() const {
    return AsFont(m_theme->valueFont);
}

HFONT VeskPaintManager::GetSmallBubbleFont() const {
    return AsFont(m_theme->smallBubbleFont);
}

HFONT VeskPaintManager::GetBubbleFont(std::size_t letters) const {
    return AsFont(letters == 1 ? m_theme->oneLetterBubbleFont : m_theme->bubbleFont);
}

HFONT VeskPaintManager::GetMarkerFont() const {
    return AsFont(m_theme->markerFont);
}

HIMAGELIST VeskPaintManager::GetTreeStateImages() const {
    constexpr int kSide = 16;
    constexpr int kRowOfEntry[] = {0, 0, 1, 2};
    const auto states = LoadPngResource(L"TOOLBARBUTTONCHECKBOX");
    states->convertTo32Bits();
    const HIMAGELIST list = ImageList_Create(kSide, kSide, ILC_COLOR32, std::size(kRowOfEntry), 0);
    for (const int row : kRowOfEntry) {
        fipWinImage box(kSide, kSide, 32);
        const unsigned lowest = states->getHeight() - (row + 1) * kSide;
        for (int y = 0; y < kSide; ++y)
            std::ranges::copy(states->Pixels(lowest + y).first(kSide), box.Pixels(y).begin());
        AddToImageList(list, box);
    }
    return list;
}

void VeskPaintManager::DrawFieldFrame(HDC dc, const CXTPControl& field) const {
    const auto* search = dynamic_cast<const ISearchFieldLook*>(&field);
    if (!search)
        return CXTPPaintManager::DrawFieldFrame(dc, field);

    const bool hasText = !search->IsTextEmpty();
    const bool active = field.IsFocused() || (field.IsHot() && !hasText);
    DrawSearchFieldFrame(dc, field.GetRect(), field.IsEnabled(), active, hasText);
}

void VeskPaintManager::DrawSearchFieldFrame(HDC dc, const RECT& rect, bool enabled, bool active, bool hasText) const {
    const COLORREF border = !enabled  ? GetColours().line
                            : active  ? GetColours().accent
                            : hasText ? GetThemeColor(L"LumoCustom", L"ActiveSearchControlBorder")
                                      : GetColours().border;
    Platform::PaintOutlined(dc, rect, Platform::kControlRadius, border,
                            enabled ? GetWindowBackColor(active) : GetColours().bar);
}

void VeskPaintManager::DrawPopupFrame(HDC dc, HWND window) const {
    RECT whole{};
    GetWindowRect(window, &whole);
    OffsetRect(&whole, -whole.left, -whole.top);
    FillSolidRect(dc, whole, GetColours().surface);
    m_theme->popupFrame.DrawNineGrid(dc, whole, kFrameMargins);
}

void VeskPaintManager::DrawOnMapFrame(HDC dc, const RECT& rect) const {
    m_theme->onMapFrame.DrawNineGrid(dc, rect, kFrameMargins);
}

void VeskPaintManager::DrawEmbeddedButton(HDC dc, const RECT& rect, UINT state, const CXTPImage* icon) const {
    DrawButtonFace(dc, rect, state);
    if (icon)
        icon->Draw(dc, rect, state & kFaceEnabled);
}

void VeskPaintManager::DrawLayerSectionCaption(HDC dc, std::wstring_view caption, const RECT& rect) const {
    FillSolidRect(dc, rect, GetColours().bar);
    FillSolidRect(dc, {rect.left, rect.bottom - 1, rect.right, rect.bottom}, GetColours().line);
    RECT text = rect;
    InflateRect(&text, -kSectionCaptionInset, 0);
    DrawLine(dc, caption, text, GetColours().text);
}

SIZE VeskPaintManager::GetSliderBodySize(int expanded) const {
    if (expanded != 0 && expanded != 1)
        throw std::runtime_error("Invalid slider state");
    const SIZE track = m_theme->sliderTrack.GetSize(), label = m_theme->scaleLabel;
    return {expanded ? track.cx + kScaleLabelGap + label.cx : track.cx, track.cy + label.cy};
}

int VeskPaintManager::GetSliderTrackStart() const {
    return m_theme->scaleLabel.cy / 2 + kTrackStart;
}

int VeskPaintManager::GetSliderZoneMark() const {
    return m_theme->scaleLabel.cy / 2 + kZoneMark;
}

int VeskPaintManager::GetSliderTrackEnd() const {
    return m_theme->scaleLabel.cy / 2 + kTrackEnd;
}

RECT VeskPaintManager::GetSliderTrackRect(int expanded, RECT rect) const {
    if (expanded == 1)
        rect.bottom += m_theme->scaleLabel.cy / 2;
    return rect;
}

int VeskPaintManager::GetSliderThumbHeight() const {
    return m_theme->sliderThumb.GetSize().cy / kThumbStates;
}

bool VeskPaintManager::HitSliderThumb(int x, int centre, POINT point) const {
    const int half = GetSliderThumbHeight() / 2;
    const RECT thumb{x, centre - half, x + m_theme->sliderThumb.GetSize().cx, centre + half};
    return PtInRect(&thumb, point);
}

void VeskPaintManager::DrawSlider(HDC dc, const RECT& body, int x, int thumbCentre, int expanded,
                                  int thumbState) const {
    if (thumbState < 0 || thumbState >= kThumbStates)
        throw std::runtime_error("Invalid traveler state");
    const SIZE label = m_theme->scaleLabel;
    m_theme->sliderTrack.Draw(dc, POINT{body.left, body.top + label.cy / 2});

    constexpr int kLabelCount = std::size(kScaleLabels);
    const int left = body.left + m_theme->sliderTrack.GetSize().cx + kScaleLabelGap;
    for (int index = 0; expanded && index < kLabelCount; ++index) {
        const int top = body.top + kTrackStart + (kTrackEnd - kTrackStart) * index / (kLabelCount - 1);
        DrawLine(dc, LoadStringResource(kScaleLabels[index]), {left, top, left + label.cx, top + label.cy},
                 RGB(0, 0, 0));
    }

    const int width = m_theme->sliderThumb.GetSize().cx, height = GetSliderThumbHeight();
    const int top = thumbCentre - height / 2;
    m_theme->sliderThumb.Draw(dc, {x, top, x + width, top + height},
                              {0, thumbState * height, width, (thumbState + 1) * height});
}

void VeskPaintManager::DrawCallout(HDC dc, jqMap::IJQGraphic& graphic) const {
    if (const auto* callout = dynamic_cast<jqMap::JQCallout*>(&graphic))
        CalloutLook::Draw(dc, *callout);
}

void VeskPaintManager::LayoutCallout(jqMap::IJQGraphic& graphic) const {
    if (auto* callout = dynamic_cast<jqMap::JQCallout*>(&graphic))
        CalloutLook::LayOut(*callout);
}

VeskPaintManager& GetVeskPaintManager() {
    // Never deleted: windows that end with the process still draw with it.
    static auto* const manager = new VeskPaintManager;
    return *manager;
}

void ApplyThemeToControls() {
    const BarColours& colours = GetVeskPaintManager().GetColours();
    SetControlColours({.window = colours.surface,
                       .face = colours.bar,
                       .line = colours.line,
                       .border = colours.border,
                       .text = colours.text,
                       .mutedText = colours.mutedText,
                       .disabledText = colours.disabledText,
                       .accent = colours.accent,
                       .accentPressed = colours.pressedAccent,
                       .hover = colours.hover,
                       .pressed = colours.pressed,
                       .selected = colours.checked});
}
