#include "map/view/callouts/DefaultCalloutDrawHelper.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/OffscreenDC.h"
#include "core/drawing/WinImage.h"
#include "core/text/Replace.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/JQRaster.h"
#include "map/view/AggCanvas.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/windows/Menus.h"

namespace jqMap {
namespace {

using Colour = AggCanvas::Colour;
using Path = AggCanvas::Path;

constexpr int kSidePadding = 14;
constexpr int kBottomPadding = 15;
constexpr int kPageGap = 8; ///< above the page
constexpr int kHeadingHeight = 31;
constexpr int kStripHeight = 27;
constexpr int kCornerRadius = 8;
constexpr int kButtonSize = 21;
constexpr int kButtonInset = 6;
constexpr int kButtonRadius = 4;
constexpr int kGripSize = 15;
constexpr int kHeaderPadding = 8;
constexpr int kHeaderIcon = 16;
constexpr int kHeaderIconGap = 4;
constexpr int kActiveMark = 2;
constexpr int kShadowBlur = 10;
constexpr int kShadowDrop = 2;

constexpr Colour kPaper{255, 255, 255};
constexpr Colour kBorder{168, 176, 188};
constexpr Colour kShadowLayer{20, 28, 44, 5};
constexpr Colour kRule{224, 228, 234};
constexpr Colour kAccent{30, 110, 210};
constexpr Colour kGlyph{84, 94, 110};
constexpr Colour kHotFace{232, 236, 242};
constexpr Colour kPressedFace{208, 217, 230};
constexpr COLORREF kInk = RGB(28, 34, 44);
constexpr COLORREF kFadedInk = RGB(98, 108, 124);
constexpr COLORREF kAccentInk = RGB(kAccent.red, kAccent.green, kAccent.blue);

/// Writes in the callouts' font while it lives.
class TextWriter {
public:
    TextWriter(HDC dc, int weight) : m_dc(dc), m_font(CreateFont(weight)), m_state(dc) {
        SelectObject(dc, m_font.get());
        SetBkMode(dc, TRANSPARENT);
    }

    int Measure(const std::wstring& text) const {
        SIZE size{};
        GetTextExtentPoint32W(m_dc, text.data(), text.size(), &size);
        return size.cx;
    }

    void Write(const std::wstring& text, RECT area, COLORREF colour) const {
        if (IsRectEmpty(&area))
            return;
        SetTextColor(m_dc, colour);
        DrawTextW(m_dc, text.data(), text.size(), &area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }

private:
    static HFONT CreateFont(int weight) {
        LOGFONTW font = GetCalloutFont();
        font.lfWeight = weight;
        return CreateFontIndirectW(&font);
    }

    HDC m_dc;
    GdiObject m_font;
    DcStateGuard m_state;
};

bool HasStrip(const JQCallout& callout) {
    return callout.GetTabCount() > 1;
}

// Layout

/// From the right to the left.
void LayOutButtons(JQCallout& callout, const RECT& outer) {
    const int right = outer.right - kButtonInset, top = outer.top + kButtonInset;
    RECT place{right - kButtonSize, top, right, top + kButtonSize};
    for (int index = 0; index < callout.GetButtonCount(); ++index, OffsetRect(&place, -kButtonSize - 1, 0))
        callout.SetButtonRect(index, place.left >= outer.left + kButtonInset ? place : RECT{});
}

std::vector<int> MeasureHeaders(const CalloutTabControl& tabs) {
    const OffscreenDC screen(nullptr, {0, 0, 1, 1});
    const TextWriter text(screen, FW_NORMAL);
    std::vector<int> widths;
    for (const auto& [id, tab] : tabs.GetTabs())
        widths.push_back(2 * kHeaderPadding + (tab->GetImage() ? kHeaderIcon + kHeaderIconGap : 0) +
                         text.Measure(tab->GetTitle()));
    return widths;
}

/// The first header with which the active one is still in the strip.
std::size_t FirstShownHeader(const CalloutTabControl& tabs, const std::vector<int>& widths) {
    const auto& entries = tabs.GetTabs();
    std::size_t first =
        std::ranges::find(entries, tabs.GetActiveTab(), &CalloutTabControl::Entry::id) - entries.begin();
    for (int room = Width(tabs.GetStripRect()) - widths[first]; first > 0 && widths[first - 1] <= room;)
        room -= widths[--first];
    return first;
}

void LayOutHeaders(const CalloutTabControl& tabs) {
    constexpr int kLeastCutHeader = 56;
    const RECT strip = tabs.GetStripRect();
    const std::vector<int> widths = MeasureHeaders(tabs);
    int left = strip.left;
    for (std::size_t index = FirstShownHeader(tabs, widths); index < widths.size(); left += widths[index++]) {
        if (strip.right - left < std::min(widths[index], kLeastCutHeader) && left != strip.left)
            return;
        tabs.GetTabs()[index].tab->SetHeaderRect(
            {left, strip.top, std::min(left + widths[index], strip.right), strip.bottom});
    }
}

void LayOutStrip(JQCallout& callout, const RECT& outer) {
    CalloutTabControl& tabs = callout.GetTabControl();
    for (const auto& [id, tab] : tabs.GetTabs())
        tab->SetHeaderRect({});
    callout.SetMenuButtonRect({});
    tabs.SetStripRect({});
    if (!HasStrip(callout))
        return;
    const int top = outer.top + kHeadingHeight, menuLeft = outer.right - kButtonInset - kButtonSize;
    const int menuTop = top + (kStripHeight - kButtonSize) / 2;
    callout.SetMenuButtonRect({menuLeft, menuTop, menuLeft + kButtonSize, menuTop + kButtonSize});
    tabs.SetStripRect({outer.left + kSidePadding - kHeaderPadding, top, menuLeft, top + kStripHeight});
    LayOutHeaders(tabs);
}

// Shapes

/// Clockwise; empty when there is none. Its base lies just inside the box, where it covers the border.
Path TailOf(const JQCallout& callout) {
    std::vector<POINT> corners;
    callout.GetPointerPolygon(corners);
    if (corners.empty())
        return {};
    const RECT inside = Grown(callout.GetOuterRect(), -1);
    const auto base = [&](POINT point) {
        return AggCanvas::Point{double(std::clamp(point.x, inside.left, inside.right)),
                                double(std::clamp(point.y, inside.top, inside.bottom))};
    };
    auto start = base(corners[0]), end = base(corners[2]);
    const AggCanvas::Point tip{corners[1].x + 0.5, corners[1].y + 0.5};
    if ((tip.x - start.x) * (end.y - start.y) < (tip.y - start.y) * (end.x - start.x))
        std::swap(start, end);
    return {start, tip, end};
}

void DrawShadow(AggCanvas& canvas, std::vector<Path> outlines) {
    for (Path& outline : outlines)
        for (AggCanvas::Point& point : outline)
            point.y += kShadowDrop;
    // Ever fainter outwards, since fewer lines reach there; the steps grow for the same reason.
    for (double reach = kShadowDrop; reach <= kShadowBlur; reach += reach / 5)
        canvas.Outline(outlines, 2 * reach, kShadowLayer);
}

void DrawBalloon(AggCanvas& canvas, const JQCallout& callout) {
    const Path tail = TailOf(callout), box = AggCanvas::Box(callout.GetOuterRect(), kCornerRadius);
    DrawShadow(canvas, {box, tail});
    canvas.Outline(tail, 2, kBorder);
    canvas.Fill(box, kBorder);
    canvas.Fill(tail, kPaper);
    canvas.Fill(AggCanvas::Box(Grown(callout.GetOuterRect(), -1), kCornerRadius - 1), kPaper);
}

void DrawButtonFace(AggCanvas& canvas, const RECT& rect, unsigned state) {
    if (!IsRectEmpty(&rect) && (state & (kButtonHot | kButtonPressed)))
        canvas.Fill(AggCanvas::Box(rect, kButtonRadius), state & kButtonPressed ? kPressedFace : kHotFace);
}

void DrawMenuButton(AggCanvas& canvas, const JQCallout& callout) {
    constexpr double kHalfWidth = 4, kHalfHeight = 2;
    const RECT rect = callout.GetMenuButtonRect();
    const double x = (rect.left + rect.right) / 2.0, y = (rect.top + rect.bottom + 1) / 2.0;
    DrawButtonFace(canvas, rect, callout.GetMenuButtonState());
    canvas.Fill({{x - kHalfWidth, y - kHalfHeight}, {x + kHalfWidth, y - kHalfHeight}, {x, y + kHalfHeight}}, kGlyph);
}

void DrawShapes(HDC dc, const RECT& area, const JQCallout& callout) {
    AggCanvas canvas(dc, area);
    DrawBalloon(canvas, callout);
    for (int index = 0; index < callout.GetButtonCount(); ++index)
        DrawButtonFace(canvas, callout.GetButtonRect(index), callout.GetButtonState(index));
    const RECT outer = callout.GetOuterRect();
    const int rule = outer.top + kHeadingHeight + (HasStrip(callout) ? kStripHeight : 0);
    canvas.Fill(AggCanvas::Box({outer.left + 1, rule - 1, outer.right - 1, rule}), kRule);
    if (!HasStrip(callout))
        return;
    DrawMenuButton(canvas, callout);
    const RECT active = callout.GetTab(callout.GetActiveTab())->GetHeaderRect();
    canvas.Fill(AggCanvas::Box({active.left + kHeaderPadding, rule - kActiveMark, active.right - kHeaderPadding, rule}),
                kAccent);
}

// Pictures and texts

void DrawCentred(HDC dc, const std::shared_ptr<JQRaster>& picture, const RECT& area, SIZE size) {
    if (!picture || IsRectEmpty(&area))
        return;
    const int left = area.left + (Width(area) - size.cx) / 2, top = area.top + (Height(area) - size.cy) / 2;
    picture->GetImage()->draw(dc, {left, top, left + size.cx, top + size.cy});
}

std::wstring HeadingOf(const JQCallout& callout) {
    const bool borrowed = callout.GetTitle().empty() && callout.GetTabCount() == 1;
    return borrowed ? callout.GetTab(callout.GetActiveTab())->GetTitle() : callout.GetTitle();
}

void DrawHeading(HDC dc, const JQCallout& callout) {
    const RECT outer = callout.GetOuterRect();
    RECT area{outer.left + kSidePadding, outer.top + 1, outer.right - kSidePadding, outer.top + kHeadingHeight};
    for (int index = 0; index < callout.GetButtonCount(); ++index) {
        const RECT button = callout.GetButtonRect(index);
        DrawCentred(dc, callout.GetButtonImage(index), button, JQCallout::GetButtonImageSize());
        if (!IsRectEmpty(&button))
            area.right = button.left - 1;
    }
    TextWriter(dc, FW_BOLD).Write(HeadingOf(callout), area, kInk);
}

void DrawHeaders(HDC dc, const JQCallout& callout) {
    const TextWriter text(dc, FW_NORMAL);
    for (const auto& [id, tab] : callout.GetTabControl().GetTabs()) {
        RECT area = tab->GetHeaderRect();
        if (IsRectEmpty(&area))
            continue;
        InflateRect(&area, -kHeaderPadding, 0);
        if (const auto icon = tab->GetImage()) {
            DrawCentred(dc, icon, {area.left, area.top, area.left + kHeaderIcon, area.bottom},
                        {kHeaderIcon, kHeaderIcon});
            area.left += kHeaderIcon + kHeaderIconGap;
        }
        const bool active = id == callout.GetActiveTab();
        text.Write(tab->GetTitle(), area, active ? kAccentInk : id == callout.GetHoveredTab() ? kInk : kFadedInk);
    }
}

HMENU CreateTabMenu(const CalloutTabControl& tabs) {
    const HMENU menu = CreatePopupMenu();
    for (const auto& [id, tab] : tabs.GetTabs()) {
        std::wstring title = tab->GetTitle();
        ReplaceAll(title, L"&", L"&&");
        AppendMenuW(menu, id == tabs.GetActiveTab() ? MF_CHECKED : MF_STRING, id, title.c_str());
    }
    return menu;
}

} // namespace

int DefaultCalloutDrawHelper::GetShadowExtent() const {
    return kShadowBlur + kShadowDrop;
}

void DefaultCalloutDrawHelper::LayoutCallout(IJQGraphic& graphic) {
    auto* callout = dynamic_cast<JQCallout*>(&graphic);
    if (!callout)
        return;
    const RECT content = callout->GetContentRect();
    // A page is never smaller than this, whatever rectangle it is given.
    const SIZE page{std::max(Width(content), CalloutTab::GetMinimumSize().cx),
                    std::max(Height(content), CalloutTab::GetMinimumSize().cy)};
    const int above = kHeadingHeight + (HasStrip(*callout) ? kStripHeight : 0) + kPageGap;
    const RECT outer{content.left - kSidePadding, content.top - above, content.left + page.cx + kSidePadding,
                     content.top + page.cy + kBottomPadding};
    callout->SetOuterRect(outer);
    callout->SetGripRect({outer.right - kGripSize, outer.bottom - kGripSize, outer.right, outer.bottom});
    LayOutButtons(*callout, outer);
    LayOutStrip(*callout, outer);
}

void DefaultCalloutDrawHelper::DrawCallout(HDC dc, IJQGraphic& graphic) {
    auto* callout = dynamic_cast<JQCallout*>(&graphic);
    if (!callout)
        return;
    DrawShapes(dc, Grown(callout->GetBounds(), GetShadowExtent()), *callout);
    DrawHeading(dc, *callout);
    DrawHeaders(dc, *callout);
    DrawCentred(dc, callout->GetDecorationImage(), callout->GetGripRect(), {kGripSize, kGripSize});
    if (const auto tab = callout->GetTab(callout->GetActiveTab()))
        tab->DrawTab(dc);
}

void DefaultCalloutDrawHelper::ShowCalloutMenu(int x, int y, const RECT&, IJQGraphic& graphic) {
    auto* callout = dynamic_cast<JQCallout*>(&graphic);
    if (!callout)
        return;
    const auto lifetime = callout->GetLifetime();
    const HMENU menu = CreateTabMenu(callout->GetTabControl());
    callout->SetMenuOpen(true);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, x, y, 0, callout->GetWindow(), nullptr);
    DestroyMenu(menu);
    if (lifetime.expired())
        return;
    callout->SetMenuOpen(false);
    callout->ActivateTab(chosen);
}

} // namespace jqMap
