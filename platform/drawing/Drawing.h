#pragma once

// Drawing into pixels. Handles may be used from any thread, but each device context, and the bitmap selected into it,
// from one thread at a time. Calls answer a bad handle with their failure value and ERROR_INVALID_HANDLE.
// Texts and fonts are in Text.h.

#include "platform/Rect.h"
#include "platform/drawing/Bitmaps.h"
#include "platform/drawing/Blits.h"
#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/Icons.h"
#include "platform/drawing/Objects.h"
#include "platform/drawing/Regions.h"
#include "platform/drawing/Shapes.h"
