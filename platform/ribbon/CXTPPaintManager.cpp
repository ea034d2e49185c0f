#include "platform/ribbon/CXTPPaintManager.h"

#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/ribbon/paint/Captions.h"
#include "platform/ribbon/paint/ControlPainter.h"
#include "platform/windows/Controls.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform;
using namespace Platform::Ribbon;

namespace {

constexpr int kTabPadding = 12;
constexpr int kUnderline = 2;
constexpr int kLargeArrowHeight = 17;
constexpr int kComboArrowWidth = 20;
constexpr int kWidestToolTip = 320;
constexpr int kCheckedHoverTint = 10;
constexpr int kHighlightTint = 40;
constexpr UINT kToolTipText = kWrappedText | DT_NOPREFIX;

Mood MoodOf(UINT state) {
    return {.enabled = (state & kFaceEnabled) != 0, .hot = (state & kFaceHighlighted) != 0};
}

bool IsApplicationButton(const CXTPControl& header) {
    return header.GetKind() == ControlKind::Popup;
}

struct ToolTipLayout {
    RECT image{};
    RECT title{};
    RECT text{};
    SIZE size{};
};

ToolTipLayout LayOutToolTip(const CXTPPaintManager& paint, const ToolTip& tip) {
    constexpr POINT kPadding{kGap, 6};

    ToolTipLayout layout;
    if (tip.image) {
        const SIZE size = tip.image->GetSize();
        layout.image = MakeRect(kPadding, {std::min(size.cx, kWidestToolTip / 3), std::min(size.cy, kWidestToolTip)});
    }

    POINT next{tip.image ? layout.image.right + kGap : kPadding.x, kPadding.y};
    const auto addBlock = [&](const std::wstring& text, BarFont font) {
        if (text.empty())
            return RECT{};
        const RECT rect =
            MakeRect(next, MeasureText(text, kToolTipText, kWidestToolTip - kPadding.x - next.x, paint.GetFont(font)));
        next.y = rect.bottom + kSmallGap;
        return rect;
    };
    layout.title = addBlock(tip.title, BarFont::Bold);
    layout.text = addBlock(tip.text, BarFont::Regular);
    layout.size = {std::max(layout.title.right, layout.text.right) + kPadding.x,
                   std::max(next.y - kSmallGap, layout.image.bottom) + kPadding.y};
    return layout;
}

} // namespace

BarColours BarColours::OfSystem() {
    const ControlColours system = GetControlColours();
    return {.surface = system.window,
            .bar = system.face,
            .line = system.line,
            .border = system.border,
            .text = system.text,
            .mutedText = system.mutedText,
            .disabledText = system.disabledText,
            .sign = system.mutedText,
            .accent = system.accent,
            .pressedAccent = system.accentPressed,
            .hover = system.hover,
            .pressed = system.pressed,
            .checked = system.selected};
}

CXTPPaintManager::CXTPPaintManager() : m_colours(BarColours::OfSystem()) {
    LOGFONTW font{};
    GetObjectW(MessageFont(), sizeof font, &font);
    SetFont(font);
}

CXTPPaintManager::~CXTPPaintManager() {
    std::ranges::for_each(m_fonts, DeleteObject);
}

void CXTPPaintManager::SetFont(const LOGFONTW& regular) {
    LOGFONTW bold = regular;
    bold.lfWeight = FW_BOLD;
    LOGFONTW lower = regular;
    lower.lfHeight += regular.lfHeight < 0 ? 1 : -1;

    for (const HFONT font : m_fonts)
        if (font)
            DeleteObject(font);
    m_fonts = {CreateFontIndirectW(&regular), CreateFontIndirectW(&bold), CreateFontIndirectW(&lower)};
}

// Pieces

void CXTPPaintManager::DrawButtonFace(HDC dc, const RECT& rect, UINT state) const {
    const bool enabled = state & kFaceEnabled;
    const bool highlighted = enabled && (state & kFaceHighlighted);
    if (enabled && (state & kFacePressed))
        FillRoundedRect(dc, rect, kCornerRadius, m_colours.pressed);
    else if (enabled && (state & kFaceChecked))
        FillRoundedRect(dc, rect, kCornerRadius,
                        Mix(m_colours.checked, m_colours.accent, highlighted ? kCheckedHoverTint : 0));
    else if (highlighted || (state & kFaceChecked))
        FillRoundedRect(dc, rect, kCornerRadius, m_colours.hover);
}

void CXTPPaintManager::DrawFocusRing(HDC dc, const RECT& rect) const {
    for (int inset = 0; inset < kFocusRingWidth; ++inset)
        StrokeRoundedRect(dc, Inset(rect, inset), kCornerRadius - inset, m_colours.accent);
}

void CXTPPaintManager::DrawCheckBox(HDC dc, const RECT& rect, CheckState check, UINT state) const {
    const UINT mark = check == CheckState::Checked ? BST_CHECKED
                      : check == CheckState::Mixed ? BST_INDETERMINATE
                                                   : BST_UNCHECKED;
    PaintCheckBox(dc, CentreOf(rect), mark, MoodOf(state));
}

void CXTPPaintManager::DrawRadioButton(HDC dc, const RECT& rect, bool checked, UINT state) const {
    PaintRadioButton(dc, CentreOf(rect), checked, MoodOf(state));
}

void CXTPPaintManager::DrawFieldFrame(HDC dc, const CXTPControl& field) const {
    if (!field.IsEnabled())
        return PaintOutlined(dc, field.GetRect(), kCornerRadius, m_colours.line, m_colours.bar);

    const COLORREF idleBorder = field.IsHot() ? m_colours.disabledText : m_colours.border;
    PaintOutlined(dc, field.GetRect(), kCornerRadius, field.IsFocused() ? m_colours.accent : idleBorder,
                  m_colours.surface);
}

void CXTPPaintManager::DrawPopupFrame(HDC dc, const RECT& client) const {
    FillSolidRect(dc, client, m_colours.border);
    FillRoundedRect(dc, Inset(client, 1), kWindowCornerRadius - 1, m_colours.surface);
}

void CXTPPaintManager::DrawLine(HDC dc, std::wstring_view text, const RECT& rect, COLORREF colour, BarFont font,
                                UINT format) const {
    if (text.empty() || IsRectEmpty(&rect))
        return;
    const HGDIOBJ before = SelectObject(dc, GetFont(font));
    PaintText(dc, text, rect, format | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS, colour);
    SelectObject(dc, before);
}

int CXTPPaintManager::MeasureLine(HDC dc, std::wstring_view text, BarFont font, UINT format) const {
    if (text.empty())
        return 0;
    const HGDIOBJ before = SelectObject(dc, GetFont(font));
    RECT rect{};
    DrawTextW(dc, text.data(), static_cast<int>(text.size()), &rect, format | DT_SINGLELINE | DT_CALCRECT);
    SelectObject(dc, before);
    return Width(rect);
}

// Controls

SIZE CXTPPaintManager::MeasureControl(HDC dc, const CXTPControl& control) const {
    return ControlPainter(*this, dc, control).Measure();
}

void CXTPPaintManager::DrawControl(HDC dc, const CXTPControl& control) const {
    ControlPainter(*this, dc, control).Draw();
}

RECT CXTPPaintManager::GetArrowRect(const CXTPControl& control) const {
    RECT rect = control.GetRect();
    if (control.GetKind() == ControlKind::ComboBox) {
        rect.left = rect.right - kComboArrowWidth;
    } else if (control.GetPlace() == ControlPlace::Menu) {
        rect.left = rect.right - kMenuArrowWidth;
    } else if (IsLarge(control)) {
        rect.bottom = std::min(rect.bottom, rect.top + kStackHeight);
        rect.top = rect.bottom - kLargeArrowHeight;
    } else if (Width(rect) > kRowHeight) { // else the arrow is all that it shows
        rect.left = rect.right - kArrowWidth;
    }
    return rect;
}

void CXTPPaintManager::DrawComboBoxArrow(HDC dc, const CXTPControl& comboBox) const {
    PaintChevron(dc, CentreOf(GetArrowRect(comboBox)), Direction::Down,
                 comboBox.IsEnabled() ? m_colours.sign : m_colours.disabledText);
}

SIZE CXTPPaintManager::MeasureTab(HDC dc, const CXTPControl& header) const {
    const bool isButton = IsApplicationButton(header);
    const int text = MeasureLine(dc, header.GetCaption(), isButton ? BarFont::Bold : BarFont::Regular, DT_HIDEPREFIX);
    return {text + 2 * kTabPadding + (isButton ? kArrowWidth : 0), kTabRowHeight};
}

void CXTPPaintManager::DrawTab(HDC dc, const CXTPControl& header) const {
    const RECT& rect = header.GetRect();
    const bool isButton = IsApplicationButton(header);
    const RECT face{rect.left, rect.top + 3, rect.right - (isButton ? kSmallGap : 0), rect.bottom - 3};

    if (header.IsChecked()) {
        FillRoundedRect(dc, {face.left, face.top, face.right, rect.bottom}, kCornerRadius, m_colours.surface);
        FillSolidRect(dc, {face.left, rect.bottom - kCornerRadius, face.right, rect.bottom}, m_colours.surface);
        FillSolidRect(dc, {face.left, rect.bottom - kUnderline, face.right, rect.bottom}, m_colours.accent);
    } else if (header.IsHot() || header.IsPoppedUp()) {
        FillRoundedRect(dc, face, kCornerRadius, header.IsPoppedUp() ? m_colours.pressed : m_colours.line);
    }

    RECT text = Inflated(face, -kSmallGap, 0);
    if (isButton) {
        text.right -= kArrowWidth - kSmallGap;
        PaintChevron(dc, {text.right + 2, CentreOf(face).y}, Direction::Down, m_colours.accent);
    }
    DrawLine(dc, header.GetCaption(), text, isButton ? m_colours.accent : m_colours.text,
             isButton ? BarFont::Bold : BarFont::Regular, DT_CENTER | PrefixFormat(header));

    if (header.IsSelected() && !header.IsPoppedUp() && ShowsKeyboardCues(header))
        DrawFocusRing(dc, face);
}

// Bars

void CXTPPaintManager::DrawRibbonBackground(HDC dc, const RECT& client) const {
    FillSolidRect(dc, {client.left, client.top, client.right, kTabRowHeight - 1}, m_colours.bar);
    FillSolidRect(dc, {client.left, kTabRowHeight - 1, client.right, kTabRowHeight}, m_colours.line);
    FillSolidRect(dc, {client.left, kTabRowHeight, client.right, client.bottom - 1}, m_colours.surface);
    FillSolidRect(dc, {client.left, client.bottom - 1, client.right, client.bottom}, m_colours.line);
}

void CXTPPaintManager::DrawGroupBackground(HDC dc, const RECT& rect, bool highlighted) const {
    if (highlighted)
        PaintOutlined(dc, Inset(rect, 1), kCornerRadius, Mix(m_colours.checked, m_colours.accent, kHighlightTint),
                      Mix(m_colours.surface, m_colours.checked, kHighlightTint));
    FillSolidRect(dc, {rect.right, rect.top + kGap, rect.right + 1, rect.bottom - kGap}, m_colours.line);
}

void CXTPPaintManager::DrawToolBarBackground(HDC dc, const RECT& client) const {
    FillSolidRect(dc, client, m_colours.bar);
}

void CXTPPaintManager::DrawSeparator(HDC dc, const CXTPControl& control) const {
    constexpr int kDistance = kSeparatorThickness / 2;
    const RECT& rect = control.GetRect();
    if (control.GetPlace() == ControlPlace::Menu)
        FillSolidRect(dc, {rect.left, rect.top - kDistance - 1, rect.right, rect.top - kDistance}, m_colours.line);
    else
        FillSolidRect(dc, {rect.left - kDistance - 1, rect.top + 2, rect.left - kDistance, rect.bottom - 2},
                      m_colours.border);
}

void CXTPPaintManager::DrawMenuScrollSigns(HDC dc, const RECT& client, bool moreAbove, bool moreBelow) const {
    const auto drawSign = [&](int top, Direction direction) {
        const RECT strip{client.left + kMenuPadding, top, client.right - kMenuPadding, top + kScrollSignHeight};
        FillSolidRect(dc, strip, m_colours.surface);
        PaintChevron(dc, CentreOf(strip), direction, m_colours.sign);
    };
    if (moreAbove)
        drawSign(client.top + 1, Direction::Up);
    if (moreBelow)
        drawSign(client.bottom - 1 - kScrollSignHeight, Direction::Down);
    StrokeRoundedRect(dc, client, kWindowCornerRadius, m_colours.border);
}

SIZE CXTPPaintManager::MeasureToolTip(const ToolTip& tip) const {
    return LayOutToolTip(*this, tip).size;
}

void CXTPPaintManager::DrawToolTip(HDC dc, const RECT& client, const ToolTip& tip) const {
    const ToolTipLayout layout = LayOutToolTip(*this, tip);
    DrawPopupFrame(dc, client);
    if (tip.image)
        tip.image->Draw(dc, layout.image);

    const HGDIOBJ before = SelectObject(dc, GetFont(BarFont::Bold));
    PaintText(dc, tip.title, layout.title, kToolTipText, m_colours.text);
    SelectObject(dc, GetFont());
    PaintText(dc, tip.text, layout.text, kToolTipText, m_colours.text);
    SelectObject(dc, before);
}
