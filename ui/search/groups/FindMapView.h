#pragma once

#include "app/view/BaseViewThreadContext.h"
#include "ui/frame/VeskBaseViewFrame.h"

/// For the ribbon's controls, which may be asked while the view closes: null then.
inline MapView* FindMapView(const BaseViewThreadContext& context) {
    const VeskBaseViewFrame* frame = context.GetFrame();
    return frame && !frame->IsClosing() ? &frame->GetMapView() : nullptr;
}
