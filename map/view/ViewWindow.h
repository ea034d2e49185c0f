#pragma once

#include "map/view/IJQMapView.h"
#include "platform/windows/WindowObject.h"

namespace jqMap {

class ILogoLayerHost;

/// A window that is filled by a map view of its own, with the standard tools and the identify tool as the default.
/// Give the view its project after Create; it lets go of it when the window is destroyed.
class ViewWindow : public WindowObject {
public:
    ViewWindow();
    ~ViewWindow() override;

    IJQMapView& GetView() const { return *m_view; }
    /// For the factory that loads the view's project.
    ILogoLayerHost* GetLogoLayerHost() const;

protected:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void OnPaint();

    std::unique_ptr<IJQMapView> m_view;
};

} // namespace jqMap
