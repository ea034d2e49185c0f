#include "map/ui/callouts/VeskCalloutDrawHelper.h"

#include "map/ui/callouts/CalloutPlaces.h"
#include "map/ui/callouts/PlacingStrategies.h"
#include "map/ui/callouts/VeskCalloutPopupMenu.h"
#include "map/view/ViewGeometry.h"
#include "map/view/callouts/JQCallout.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskPaintManager.h"
#include "ui/frame/theme/CalloutLook.h"

using namespace jqMap;

void VeskCalloutDrawHelper::DrawCallout(HDC dc, IJQGraphic& graphic) {
    GetVeskPaintManager().DrawCallout(dc, graphic);
}

void VeskCalloutDrawHelper::LayoutCallout(IJQGraphic& graphic) {
    GetVeskPaintManager().LayoutCallout(graphic);
}

void VeskCalloutDrawHelper::ShowCalloutMenu(int x, int y, const RECT& button, IJQGraphic& graphic) {
    if (auto* callout = dynamic_cast<JQCallout*>(&graphic))
        VeskCalloutPopupMenu(m_context, *callout).Show(x, y, button);
}

void VeskCalloutDrawHelper::CloseCalloutMenu() {
    // An open menu has the mouse, and ends when it loses that.
    ReleaseCapture();
}

int VeskCalloutDrawHelper::GetShadowExtent() const {
    return CalloutLook::kShadowExtent;
}

int VeskCalloutDrawHelper::GetWantedPageWidth(const JQCallout& callout) const {
    return CalloutLook::GetWantedPageWidth(callout);
}

bool VeskCalloutDrawHelper::GetCutText(const JQCallout& callout, POINT point, ToolTipInfo& tip) const {
    return CalloutLook::GetCutText(callout, point, tip);
}

void VeskCalloutDrawHelper::OnCalloutFitted(JQCallout& callout) {
    const IJQMapView* view = callout.GetView();
    if (!view || !view->GetProject() || !callout.IsVisible())
        return;

    ShrinkToArea(callout, view->GetControlsRect());
    MakeReadable(callout, *TransformOf(*view), view->GetControlsRect());
}
