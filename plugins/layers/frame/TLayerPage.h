#pragma once

#include "plugins/layers/frame/TMainFrame.h"

namespace LumoLayer {

/// The control that fills the page: the main frame.
class TLayerPage final : public Object<VeskCore::ICustomPageControl> {
public:
    explicit TLayerPage(std::shared_ptr<TMainFrame> frame) : m_frame(std::move(frame)) {}

    HRESULT CreateControlWindow(HWND parent, HWND* window) override;

private:
    const std::shared_ptr<TMainFrame> m_frame;
};

} // namespace LumoLayer
