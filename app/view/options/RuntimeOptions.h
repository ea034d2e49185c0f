#pragma once

#include "app/view/options/OptionValue.h"
#include "platform/Types.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

class BaseViewThreadContext;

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

/// The user's settings as one view sees them, on the UI thread. All open views share them, except for antialiasing,
/// which belongs to the city. Changes are written by Save, and when the object ends.
class RuntimeOptions {
public:
    /// Must not make or destroy a RuntimeOptions.
    using Follower = std::function<void(RuntimeOptions&, OptionChange)>;

    /// Applies every option to the view, now and at each change.
    explicit RuntimeOptions(BaseViewThreadContext& context);
    RuntimeOptions(const std::wstring& cityName, bool antiAliasingByDefault, Follower follower);
    ~RuntimeOptions();

    /// Never fails: what cannot be written is tried again the next time.
    void Save();

    IOptionValueT<bool>* GetMapMouseWheelInv();
    IOptionValueT<bool>* GetMapZoomFromCenter();
    IOptionValueT<COLORREF>* GetMapColorIdentify();
    IOptionValueT<COLORREF>* GetMapColorSelectionDefault();
    IOptionValueT<COLORREF>* GetMapColorSelectionTransport();
    IOptionValueT<bool>* GetSmoothPan();
    IOptionValueT<bool>* GetSmoothPosChange();
    IOptionValueT<bool>* GetTipOfTheDayShow();
    IOptionValueT<bool>* GetMinimizeToTray();
    IOptionValueT<bool>* GetAnimationEnabled();
    IOptionValueT<bool>* GetDirectoryLeft();
    IOptionValueT<bool>* GetShowNavigationPanels();
    IOptionValueT<bool>* GetShowToolPanels();
    IOptionValueT<bool>* GetCalloutAutoSize();
    IOptionValueT<bool>* GetDirOrgMapHighlightOpened();
    IOptionValueT<bool>* GetDirOrgMapHighlightLastOpened();
    IOptionValueT<bool>* GetFlyToBoundaryObjects();
    IOptionValueT<bool>* GetWhoHere();
    IOptionValueT<bool>* GetMapAntiAliasing();

    /// The city's own stored value counts only until it is first switched in any view.
    IOptionValueT<bool>* GetMapPseudo3D();

    /// Empty until the user has decided.
    IOptionValueT<std::optional<bool>>* GetShowRubricatorOnStartup();

    /// The frame on the screen; empty when it was maximised.
    IOptionValueT<RECT>* GetLastWindowRectangle();
    /// The layers window on the screen; empty when it is hidden.
    IOptionValueT<RECT>* GetLasWtindowRectangle();

    /// Written at each change.
    IOptionValueT<std::wstring>* GetRouteTransportType();

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};
