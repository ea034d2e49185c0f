#pragma once

#include "app/view/options/OptionChange.h"
#include "app/view/options/StoredOption.h"
#include "core/registry/SettingsKeys.h"

#include <map>

/// The options that all views share. RuntimeOptions is the way to them.
class CommonOptionsHolder {
    using enum OptionChange;
    static constexpr COLORREF kRed = RGB(255, 0, 0);
    static constexpr COLORREF kViolet = RGB(128, 0, 255);

public:
    /// The one holder of the process, read from the settings unless a view has it already.
    static std::shared_ptr<CommonOptionsHolder> Get();

    /// Each view's answer to a change.
    std::map<const void*, std::function<void(OptionChange)>> views;

    OptionSection section{VeskCommon::kCommonSection};
    StoredOption<bool> mapMouseWheelInv{section, L"MapMouseWheelInv", true, Tell(MapMouseWheelInv)};
    StoredOption<bool> mapZoomFromCenter{section, L"MapZoomFromCenter", true, Tell(MapZoomFromCenter)};
    StoredOption<COLORREF> mapColorIdentify{section, L"MapColorIdentify", kRed, Tell(MapColorIdentify)};
    StoredOption<COLORREF> mapColorSelectionDefault{section, L"MapColorSelectionDefault", kRed,
                                                    Tell(MapColorSelectionDefault)};
    StoredOption<COLORREF> mapColorSelectionTransport{section, L"MapColorSelectionTransport", kViolet,
                                                      Tell(MapColorSelectionTransport)};
    StoredOption<bool> smoothPan{section, L"SmoothPan", true, Tell(SmoothPan)};
    StoredOption<bool> smoothPosChange{section, L"SmoothPosChange", true, Tell(SmoothPosChange)};
    StoredOption<bool> tipOfTheDayShow{section, L"TipOfTheDayShow", true};
    StoredOption<bool> minimizeToTray{section, L"MinimizeToTray", false, Tell(MinimizeToTray)};
    StoredOption<bool> animationEnabled{section, L"AnimationEnabled", true, Tell(AnimationEnabled)};
    StoredOption<bool> directoryLeft{section, L"DirectoryLeft", true, Tell(DirectoryLeft)};
    StoredOption<std::optional<bool>> showRubricatorOnStartup{section, L"ShowRubricatorOnStartup", {}};
    StoredOption<bool> showNavigationPanels{section, L"ShowNavigationPanels", true, Tell(ShowNavigationPanels)};
    StoredOption<bool> showToolPanels{section, L"ShowToolPanels", true, Tell(ShowToolPanels)};
    StoredOption<bool> calloutAutoSize{section, L"CalloutAutoSize", true, Tell(CalloutAutoSize)};
    StoredOption<bool> dirOrgMapHighlightOpened{section, L"DirOrgMapHighlightOpened", false, Tell(DirOrgMapHighlight)};
    StoredOption<bool> dirOrgMapHighlightLastOpened{section, L"DirOrgMapHighlightLastOpened", true,
                                                    Tell(DirOrgMapHighlight)};
    StoredOption<RECT> lastWindowRectangle{section, L"LastWindowRectangle", {}};
    /// The legend's (FROZEN.md).
    StoredOption<RECT> lasWtindowRectangle{section, L"LasWtindowRectangle", {}};
    StoredOption<bool> flyToBoundaryObjects{section, L"FlyToBoundaryObjects", true, Tell(FlyToBoundaryObjects)};
    StoredOption<std::optional<bool>> pseudo3DOn{section, L"Pseudo3DOn", {}, Tell(MapPseudo3D)};
    StoredOption<bool> whoHere{section, L"WhoHere", false, Tell(WhoHere)};
    StoredOption<std::wstring> routeTransportType{section, L"RouteTransportType", L"transport",
                                                  [this] { section.Save(routeTransportType); }};

private:
    CommonOptionsHolder();

    /// The reaction that tells every view of the change.
    std::function<void()> Tell(OptionChange change);
};
