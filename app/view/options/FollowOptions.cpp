#include "app/view/BaseViewThreadContext.h"
#include "app/view/ProgramTray.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "directory/DirectoryCollection.h"
#include "directory/OrgMapHighlight.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/MapView.h"
#include "map/ui/RouteSearchState.h"
#include "map/view/tools/JQToolIdentifyAndDrag.h"
#include "ui/frame/VeskBaseViewFrame.h"

namespace {

void FollowWhoHere(MapView& map, bool on) {
    if (auto* tool = dynamic_cast<jqMap::JQToolIdentifyAndDrag*>(map.GetView().GetTool(jqMap::kToolIdentify)))
        tool->SetAltCursor(on);
    if (on)
        map.FocusIfActive();
}

void FollowOnMap(MapView& map, RuntimeOptions& options, OptionChange change) {
    using namespace jqMap;
    IJQMapProject& project = map.GetProject();
    switch (change) {
        using enum OptionChange;
    case MapMouseWheelInv: project.SetParam(kParamInvertWheel, options.GetMapMouseWheelInv()->Get()); break;
    case MapZoomFromCenter: project.SetParam(kParamFreeZoomRect, !options.GetMapZoomFromCenter()->Get()); break;
    case SmoothPan: project.SetParam(kParamBitmapPanning, !options.GetSmoothPan()->Get()); break;
    case SmoothPosChange: project.SetParam(kParamAnimatedNavigation, options.GetSmoothPosChange()->Get()); break;
    case MapColorIdentify: map.SetHighlightColor(options.GetMapColorIdentify()->Get()); break;
    case MapColorSelectionDefault: map.SetSelectionColor(options.GetMapColorSelectionDefault()->Get()); break;
    case MapColorSelectionTransport:
        map.SetRouteGraphicColor(options.GetMapColorSelectionTransport()->Get(), false);
        break;
    case CalloutAutoSize: map.SetCalloutAutoSize(options.GetCalloutAutoSize()->Get()); break;
    case MapPseudo3D: map.SetHouses3D(options.GetMapPseudo3D()->Get()); break;
    case MapAntiAliasing: map.SetAntialiasing(options.GetMapAntiAliasing()->Get()); break;
    case ShowNavigationPanels: map.ShowNavigationPanels(options.GetShowNavigationPanels()->Get()); break;
    case ShowToolPanels: map.ShowToolPanel(options.GetShowToolPanels()->Get()); break;
    case DirectoryLeft: map.RepositionMeasureDialog(); break;
    case WhoHere: FollowWhoHere(map, options.GetWhoHere()->Get()); break;
    default: break;
    }
}

/// Hands the option's value to the part of the view that it concerns.
void Follow(BaseViewThreadContext& context, RuntimeOptions& options, OptionChange change) {
    VeskBaseViewFrame* frame = context.GetFrame();
    if (!frame)
        return;
    switch (change) {
    case OptionChange::MinimizeToTray:
        ProgramTray::Instance().SetMinimizeToTray(options.GetMinimizeToTray()->Get());
        break;
    case OptionChange::AnimationEnabled:
        frame->SetAnimationEnabled(options.GetAnimationEnabled()->Get());
        context.GetDirectoryCollection().SetAnimationEnabled(options.GetAnimationEnabled()->Get());
        break;
    case OptionChange::DirOrgMapHighlight:
        SetOrgMapHighlight(context, options.GetDirOrgMapHighlightOpened()->Get(),
                           options.GetDirOrgMapHighlightLastOpened()->Get());
        break;
    case OptionChange::RouteTransportType:
        context.GetRouteSearchState().GetStopList().SetTransportType(options.GetRouteTransportType()->Get());
        break;
    case OptionChange::DirectoryLeft: frame->SetDirectoryLeft(options.GetDirectoryLeft()->Get()); break;
    default: break;
    }
    FollowOnMap(frame->GetMapView(), options, change);
}

} // namespace

RuntimeOptions::RuntimeOptions(BaseViewThreadContext& context)
    : RuntimeOptions(context.GetCity().GetDataFile().get_header().name,
                     context.GetCity().GetDataFile().get_options().maaon, std::bind_front(Follow, std::ref(context))) {}
