#include "map/view/testing/PlainCalloutHelper.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/drawing/Shapes.h"

namespace jqMap {
namespace {

constexpr int kStep = 20;
constexpr COLORREF kPaper = RGB(255, 255, 255);
constexpr COLORREF kMarked = RGB(128, 128, 128);

RECT Cell(int left, int top) {
    return {left, top, left + kStep, top + kStep};
}

} // namespace

void PlainCalloutHelper::LayoutCallout(IJQGraphic& graphic) {
    auto& callout = dynamic_cast<JQCallout&>(graphic);
    const RECT page = callout.GetContentRect();
    const RECT outer{page.left - kStep, page.top - 2 * kStep, page.right + kStep, page.bottom + kStep};
    callout.SetOuterRect(outer);
    callout.SetGripRect(Cell(page.right, page.bottom));
    for (int index = 0; index < callout.GetButtonCount(); ++index)
        callout.SetButtonRect(index, Cell(page.right - index * kStep, outer.top));

    CalloutTabControl& tabs = callout.GetTabControl();
    const bool hasStrip = tabs.GetTabCount() > 1;
    callout.SetMenuButtonRect(hasStrip ? Cell(page.right, page.top - kStep) : RECT{});
    tabs.SetStripRect(hasStrip ? RECT{page.left, page.top - kStep, page.right, page.top} : RECT{});
    int left = page.left;
    for (const auto& [id, tab] : tabs.GetTabs())
        tab->SetHeaderRect(hasStrip ? Cell(std::exchange(left, left + kStep), page.top - kStep) : RECT{});
}

void PlainCalloutHelper::DrawCallout(HDC dc, IJQGraphic& graphic) {
    const auto& callout = dynamic_cast<JQCallout&>(graphic);
    FillSolidRect(dc, callout.GetOuterRect(), kPaper);
    for (int index = 0; index < callout.GetButtonCount(); ++index)
        FillSolidRect(dc, callout.GetButtonRect(index), callout.GetButtonState(index) ? kMarked : kPaper);
    FillSolidRect(dc, callout.GetMenuButtonRect(), callout.GetMenuButtonState() ? kMarked : kPaper);
    if (const auto hovered = callout.GetTab(callout.GetHoveredTab()))
        FillSolidRect(dc, hovered->GetHeaderRect(), kMarked);
    if (const auto active = callout.GetTab(callout.GetActiveTab()))
        active->DrawTab(dc);
}

void PlainCalloutHelper::ShowCalloutMenu(int, int, const RECT&, IJQGraphic& graphic) {
    dynamic_cast<JQCallout&>(graphic).SetMenuOpen(true);
}

void DressAndPlace(JQCallout& callout) {
    const RECT page = callout.GetContentRect();
    const POINT anchor = callout.GetAnchorPixel();
    callout.SetDrawHelper(std::make_shared<PlainCalloutHelper>());
    callout.SetContentRect(Moved(page, anchor.x - page.left, anchor.y - 2 * kStep - page.bottom));
    callout.SetPlaced(true);
}

} // namespace jqMap
