#pragma once

#include "app/view/options/CommonOptionsHolder.h"

class BaseViewThreadContext;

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

    IOptionValueT<bool>* GetMapMouseWheelInv() { return &m_common->mapMouseWheelInv; }
    IOptionValueT<bool>* GetMapZoomFromCenter() { return &m_common->mapZoomFromCenter; }
    IOptionValueT<COLORREF>* GetMapColorIdentify() { return &m_common->mapColorIdentify; }
    IOptionValueT<COLORREF>* GetMapColorSelectionDefault() { return &m_common->mapColorSelectionDefault; }
    IOptionValueT<COLORREF>* GetMapColorSelectionTransport() { return &m_common->mapColorSelectionTransport; }
    IOptionValueT<bool>* GetSmoothPan() { return &m_common->smoothPan; }
    IOptionValueT<bool>* GetSmoothPosChange() { return &m_common->smoothPosChange; }
    IOptionValueT<bool>* GetTipOfTheDayShow() { return &m_common->tipOfTheDayShow; }
    IOptionValueT<bool>* GetMinimizeToTray() { return &m_common->minimizeToTray; }
    IOptionValueT<bool>* GetAnimationEnabled() { return &m_common->animationEnabled; }
    IOptionValueT<bool>* GetDirectoryLeft() { return &m_common->directoryLeft; }
    IOptionValueT<bool>* GetShowNavigationPanels() { return &m_common->showNavigationPanels; }
    IOptionValueT<bool>* GetShowToolPanels() { return &m_common->showToolPanels; }
    IOptionValueT<bool>* GetCalloutAutoSize() { return &m_common->calloutAutoSize; }
    IOptionValueT<bool>* GetDirOrgMapHighlightOpened() { return &m_common->dirOrgMapHighlightOpened; }
    IOptionValueT<bool>* GetDirOrgMapHighlightLastOpened() { return &m_common->dirOrgMapHighlightLastOpened; }
    IOptionValueT<bool>* GetFlyToBoundaryObjects() { return &m_common->flyToBoundaryObjects; }
    IOptionValueT<bool>* GetWhoHere() { return &m_common->whoHere; }
    IOptionValueT<bool>* GetMapAntiAliasing();

    /// The city's own stored value counts only until it is first switched in any view.
    IOptionValueT<bool>* GetMapPseudo3D();

    /// Empty until the user has decided.
    IOptionValueT<std::optional<bool>>* GetShowRubricatorOnStartup() { return &m_common->showRubricatorOnStartup; }

    /// The frame on the screen; empty when it was maximised.
    IOptionValueT<RECT>* GetLastWindowRectangle() { return &m_common->lastWindowRectangle; }
    /// The layers window on the screen; empty when it is hidden.
    IOptionValueT<RECT>* GetLasWtindowRectangle() { return &m_common->lasWtindowRectangle; }

    /// Written at each change.
    IOptionValueT<std::wstring>* GetRouteTransportType() { return &m_common->routeTransportType; }

private:
    class Impl;

    const std::shared_ptr<CommonOptionsHolder> m_common = CommonOptionsHolder::Get();
    const std::unique_ptr<Impl> m_impl;
};
