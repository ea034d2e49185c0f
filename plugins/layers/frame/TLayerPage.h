#pragma once

#include "api/idl/Directory.h"
#include "plugins/layers/LumoLayer.h"
#include "plugins/layers/frame/TMainFrame.h"

#include <map>

namespace LumoLayer {

/// The control on the plug-in's page, which the main frame fills. One that another program makes has no frame.
class TLayerPage final : public Object<VeskCore::ICustomPageControl, ILayerPage, ConnectionPointContainer> {
public:
    explicit TLayerPage(std::weak_ptr<TMainFrame> frame = {});

    HRESULT CreateControlWindow(HWND parent, HWND* window) override;
    HRESULT Invoke(DISPID member, std::span<const VARIANT> arguments, VARIANT* result) override;

private:
    LRESULT OnMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    /// False when a sink has taken the key.
    bool FireEvent(HWND window, UINT message, WPARAM& wParam);
    /// What the window knows better than the list.
    Variant ValueOf(DISPID property) const;
    void ApplyToWindow(DISPID property);

    const std::weak_ptr<TMainFrame> m_frame;
    std::map<DISPID, Variant> m_properties;
    CProxyILayerPageEvents m_events{*this};
    bool m_isMouseInside = false;
    /// Null until the program shows the page.
    std::unique_ptr<CallbackWindow> m_window;
};

} // namespace LumoLayer
