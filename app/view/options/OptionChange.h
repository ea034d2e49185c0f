#pragma once

/// What a view has to follow, in the order in which a new view takes it all over.
enum class OptionChange {
    MapMouseWheelInv,
    MapZoomFromCenter,
    MapColorIdentify,
    MapColorSelectionDefault,
    MapColorSelectionTransport,
    SmoothPan,
    SmoothPosChange,
    MinimizeToTray,
    AnimationEnabled,
    DirectoryLeft,
    ShowNavigationPanels,
    ShowToolPanels,
    CalloutAutoSize,
    DirOrgMapHighlight,
    FlyToBoundaryObjects,
    RouteTransportType, ///< only when the view opens
    MapPseudo3D,
    WhoHere,
    MapAntiAliasing,
};
