#include "plugins/layers/frame/TLayerPage.h"

namespace LumoLayer {

HRESULT TLayerPage::CreateControlWindow(HWND parent, HWND* window) {
    return ApiResult(window, [&] {
        const HWND frame = m_frame->Handle();
        SetParent(frame, parent);
        return frame;
    });
}

} // namespace LumoLayer
