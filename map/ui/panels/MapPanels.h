#pragma once

#include "map/ui/panels/STPanelBase.h"
#include "ui/frame/tooltips/RibbonToolTipsHelper.h"

class BaseViewThreadContext;

/// What floats over the map: the tool buttons at the top right, the zoom slider and the zoom button at the top left,
/// the banner at the bottom right, and the tooltips of them all and of the map. The view draws the panels and gives
/// them its messages. Rectangles are in the client coordinates of its window.
class MapPanels final : private RibbonToolTipsHelper::IToolTipsHandler {
public:
    enum class Kind { Tool, Navigation, Zoom, Banner };

    /// The view must have its window, and outlive the object.
    MapPanels(BaseViewThreadContext& context, jqMap::IJQMapView& view);

    /// After each change of the window's size.
    void Layout();
    /// Also of a panel that is hidden.
    RECT GetPanelRect(Kind kind) const { return Panel(kind).GetRect(); }

    void ShowToolPanel(bool show);
    /// The slider and the zoom button.
    void ShowNavigationPanels(bool show);

    /// The window offers each of its messages here. None is consumed.
    void FilterToolTipMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        m_toolTips.FilterToolTipMessage(message, wParam, lParam);
    }

private:
    STPanelBase& Panel(Kind kind) const { return *m_panels[static_cast<int>(kind)]; }
    /// The part of the map that lies between the visible panels.
    RECT GetFreeRect() const;
    void UpdateControlsRect();

    std::shared_ptr<EmbeddedToolTipInfo> GetToolTip(POINT point) override;

    jqMap::IJQMapView& m_view;
    /// In the order of Kind.
    std::vector<std::shared_ptr<STPanelBase>> m_panels;
    RibbonToolTipsHelper m_toolTips;
};
