#include "ui/frame/theme/CalloutLook.h"

#include "core/drawing/OffscreenDC.h"
#include "map/engine/device/JQRaster.h"
#include "map/view/AggCanvas.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/WinImage.h"
#include "ui/frame/VeskPaintManager.h"

#include <numeric>

using namespace jqMap;

namespace {

using Path = AggCanvas::Path;

constexpr int kPadding = 12; ///< beside and below the page
constexpr int kPageGap = 8;  ///< above it
constexpr int kHeadingHeight = 33;
constexpr int kStripHeight = 26;
constexpr int kCornerRadius = 6;
constexpr int kButtonSize = 21;
constexpr int kButtonStep = kButtonSize + 1;
constexpr int kButtonInset = 6;
constexpr int kGripSize = 15;
constexpr int kHeaderPadding = 8;
constexpr int kHeaderIcon = 16;
constexpr int kHeaderIconGap = 4;
constexpr int kActiveMark = 2;
constexpr int kShadowDrop = 2;
constexpr int kShadowBlur = CalloutLook::kShadowExtent - kShadowDrop;
constexpr BYTE kShadowLayerAlpha = 5;

const BarColours& Colours() {
    return GetVeskPaintManager().GetColours();
}

AggCanvas::Colour Paint(COLORREF colour, BYTE alpha = 255) {
    return {GetRValue(colour), GetGValue(colour), GetBValue(colour), alpha};
}

int MeasureText(const std::wstring& text, BarFont font) {
    return GetVeskPaintManager().MeasureLine(OffscreenDC(nullptr, {0, 0, 1, 1}), text, font);
}

bool HasStrip(const JQCallout& callout) {
    return callout.GetTabCount() > 1;
}

/// From the top of the balloon to the line above the page.
int HeadHeight(const JQCallout& callout) {
    return kHeadingHeight + (HasStrip(callout) ? kStripHeight : 0);
}

std::wstring HeadingOf(const JQCallout& callout) {
    const auto active = callout.GetTab(callout.GetActiveTab());
    return callout.GetTitle().empty() && active ? active->GetTitle() : callout.GetTitle();
}

/// What the buttons take from the width of the page.
int ButtonsWidth(const JQCallout& callout) {
    return callout.GetButtonCount() * kButtonStep;
}

RECT HeadingRect(const JQCallout& callout) {
    const RECT outer = callout.GetOuterRect();
    return {outer.left + kPadding, outer.top, outer.right - kPadding - ButtonsWidth(callout),
            outer.top + kHeadingHeight};
}

// Layout

/// From the right to the left.
void LayOutButtons(JQCallout& callout, const RECT& outer) {
    const int right = outer.right - kButtonInset, top = outer.top + kButtonInset;
    RECT place{right - kButtonSize, top, right, top + kButtonSize};
    for (int index = 0; index < callout.GetButtonCount(); ++index, OffsetRect(&place, -kButtonStep, 0))
        callout.SetButtonRect(index, place.left >= outer.left + kButtonInset ? place : RECT{});
}

/// Without an icon, up to the end of the text.
int MeasureBareHeader(const ICalloutHTMLTab& tab) {
    return kHeaderPadding + MeasureText(tab.GetTitle(), BarFont::Regular);
}

int MeasureHeader(const ICalloutHTMLTab& tab) {
    return MeasureBareHeader(tab) + kHeaderPadding + (tab.GetImage() ? kHeaderIcon + kHeaderIconGap : 0);
}

std::vector<int> MeasureHeaders(const CalloutTabControl& tabs) {
    std::vector<int> widths;
    for (const auto& [id, tab] : tabs.GetTabs())
        widths.push_back(MeasureHeader(*tab));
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
    constexpr int kLeastCutHeader = 72;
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
    callout.SetMenuButtonRect({menuLeft, top, menuLeft + kButtonSize, top + kButtonSize});
    tabs.SetStripRect({outer.left + kPadding - kHeaderPadding, top, menuLeft, top + kStripHeight});
    LayOutHeaders(tabs);
}

// Shapes

/// A base on the top or the bottom edge slides towards the tip, or the tail would be a sliver.
void SlideBase(POINT& start, POINT& end, POINT tip, const RECT& box) {
    if (start.y != end.y)
        return;
    const int width = std::abs(end.x - start.x);
    start.x = std::clamp(tip.x - width / 2, box.left + kPadding, box.right - kPadding - width);
    end.x = start.x + width;
}

/// Clockwise; empty when there is none. Its base lies just inside the box, where it covers the border.
Path TailOf(const JQCallout& callout) {
    std::vector<POINT> corners;
    callout.GetPointerPolygon(corners);
    if (corners.empty())
        return {};
    SlideBase(corners[0], corners[2], corners[1], callout.GetOuterRect());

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
        canvas.Outline(outlines, 2 * reach, Paint(Colours().text, kShadowLayerAlpha));
}

void DrawBalloon(AggCanvas& canvas, const JQCallout& callout) {
    const Path tail = TailOf(callout), box = AggCanvas::Box(callout.GetOuterRect(), kCornerRadius);
    DrawShadow(canvas, {box, tail});
    canvas.Outline(tail, 2, Paint(Colours().border));
    canvas.Fill(box, Paint(Colours().border));
    canvas.Fill(tail, Paint(Colours().surface));
    canvas.Fill(AggCanvas::Box(Grown(callout.GetOuterRect(), -1), kCornerRadius - 1), Paint(Colours().surface));
}

void DrawShapes(HDC dc, const JQCallout& callout) {
    const RECT outer = callout.GetOuterRect();
    const POINT anchor = callout.GetAnchorPixel();
    const RECT bounds = Joined(outer, {anchor.x, anchor.y, anchor.x + 1, anchor.y + 1});
    AggCanvas canvas(dc, Grown(bounds, CalloutLook::kShadowExtent));
    DrawBalloon(canvas, callout);

    const int rule = outer.top + HeadHeight(callout);
    canvas.Fill(AggCanvas::Box({outer.left + 1, rule - 1, outer.right - 1, rule}), Paint(Colours().line));
    if (HasStrip(callout)) {
        const RECT active = callout.GetTab(callout.GetActiveTab())->GetHeaderRect();
        const RECT mark{active.left + kHeaderPadding, rule - kActiveMark, active.right - kHeaderPadding, rule};
        canvas.Fill(AggCanvas::Box(mark), Paint(Colours().accent));
    }
}

// Buttons and texts

void DrawCentred(HDC dc, const std::shared_ptr<JQRaster>& picture, const RECT& area, SIZE size) {
    if (!picture || IsRectEmpty(&area))
        return;
    const int left = area.left + (Width(area) - size.cx) / 2, top = area.top + (Height(area) - size.cy) / 2;
    picture->GetImage()->draw(dc, {left, top, left + size.cx, top + size.cy});
}

void DrawButtonFace(HDC dc, const RECT& rect, unsigned state) {
    const UINT face = kFaceEnabled | (state & kButtonHot ? kFaceHighlighted : 0) |
                      (state & kButtonPressed ? kFacePressed | kFaceHighlighted : 0) |
                      (state & kButtonToggled ? kFaceChecked : 0);
    if (!IsRectEmpty(&rect))
        GetVeskPaintManager().DrawButtonFace(dc, rect, face);
}

void DrawMenuButton(HDC dc, const JQCallout& callout) {
    constexpr double kHalfWidth = 4, kHalfHeight = 2;
    const RECT rect = callout.GetMenuButtonRect();
    DrawButtonFace(dc, rect, callout.GetMenuButtonState());

    const double x = (rect.left + rect.right) / 2.0, y = (rect.top + rect.bottom + 1) / 2.0;
    const Path arrow{{x - kHalfWidth, y - kHalfHeight}, {x + kHalfWidth, y - kHalfHeight}, {x, y + kHalfHeight}};
    AggCanvas(dc, rect).Fill(arrow, Paint(Colours().sign));
}

void DrawHeading(HDC dc, const JQCallout& callout) {
    for (int index = 0; index < callout.GetButtonCount(); ++index) {
        DrawButtonFace(dc, callout.GetButtonRect(index), callout.GetButtonState(index));
        DrawCentred(dc, callout.GetButtonImage(index), callout.GetButtonRect(index), JQCallout::GetButtonImageSize());
    }
    if (const RECT area = HeadingRect(callout); !IsRectEmpty(&area))
        GetVeskPaintManager().DrawLine(dc, HeadingOf(callout), area, Colours().text, BarFont::Bold);
}

void DrawHeader(HDC dc, const ICalloutHTMLTab& tab, COLORREF colour) {
    const RECT header = tab.GetHeaderRect();
    if (IsRectEmpty(&header))
        return;

    RECT area{header.left + kHeaderPadding, header.top, header.right, header.top + kButtonSize};
    // Where there is no room for both, the icon gives way to the text.
    if (const auto icon = tab.GetImage(); icon && Width(header) >= MeasureHeader(tab)) {
        DrawCentred(dc, icon, {area.left, area.top, area.left + kHeaderIcon, area.bottom}, {kHeaderIcon, kHeaderIcon});
        area.left += kHeaderIcon + kHeaderIconGap;
    }
    GetVeskPaintManager().DrawLine(dc, tab.GetTitle(), area, colour);
}

void DrawStrip(HDC dc, const JQCallout& callout) {
    for (const auto& [id, tab] : callout.GetTabControl().GetTabs()) {
        const COLORREF inactive = id == callout.GetHoveredTab() ? Colours().text : Colours().mutedText;
        DrawHeader(dc, *tab, id == callout.GetActiveTab() ? Colours().accent : inactive);
    }
    DrawMenuButton(dc, callout);
}

} // namespace

void CalloutLook::LayOut(JQCallout& callout) {
    const RECT content = callout.GetContentRect();
    // A page is never smaller than this, whatever rectangle it is given.
    const SIZE page{std::max(Width(content), CalloutTab::GetMinimumSize().cx),
                    std::max(Height(content), CalloutTab::GetMinimumSize().cy)};
    const RECT outer{content.left - kPadding, content.top - kPageGap - HeadHeight(callout),
                     content.left + page.cx + kPadding, content.top + page.cy + kPadding};

    callout.SetOuterRect(outer);
    callout.SetGripRect({outer.right - kGripSize, outer.bottom - kGripSize, outer.right, outer.bottom});
    LayOutButtons(callout, outer);
    LayOutStrip(callout, outer);
}

void CalloutLook::Draw(HDC dc, const JQCallout& callout) {
    DrawShapes(dc, callout);
    DrawHeading(dc, callout);
    if (HasStrip(callout))
        DrawStrip(dc, callout);
    if (const auto tab = callout.GetTab(callout.GetActiveTab()))
        tab->DrawTab(dc);
    DrawCentred(dc, callout.GetDecorationImage(), callout.GetGripRect(), {kGripSize, kGripSize});
}

int CalloutLook::GetWantedPageWidth(const JQCallout& callout) {
    const int heading = MeasureText(HeadingOf(callout), BarFont::Bold) + ButtonsWidth(callout);
    if (!HasStrip(callout))
        return heading;

    const std::vector<int> headers = MeasureHeaders(callout.GetTabControl());
    const int besideHeaders = kButtonSize + kButtonInset - kPadding - kHeaderPadding;
    return std::max(heading, std::accumulate(headers.begin(), headers.end(), besideHeaders));
}

bool CalloutLook::GetCutText(const JQCallout& callout, POINT point, ToolTipInfo& tip) {
    const auto tab = callout.GetTab(callout.GetTabControl().HitTestStrip(point));
    const RECT area = tab ? tab->GetHeaderRect() : HeadingRect(callout);
    const int needed = tab ? MeasureBareHeader(*tab) : MeasureText(HeadingOf(callout), BarFont::Bold);
    if (!PtInRect(&area, point) || needed <= Width(area))
        return false;

    tip = {.text = tab ? tab->GetTitle() : HeadingOf(callout), .area = area};
    return true;
}
