#pragma once

#include "ui/frame/VeskBaseViewFrame.h"

/// For the ribbon's controls, which may be asked while the view closes: null then, as without a frame.
inline MapView* FindMapView(const VeskBaseViewFrame* frame) {
    return frame && !frame->IsClosing() ? &frame->GetMapView() : nullptr;
}
