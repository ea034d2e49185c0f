#pragma once

#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/drawing/vector/VectorCanvas.h"

namespace Platform {

/// Draws a picture of an icon or an image list, whose colours are not multiplied by their alpha, on a logical area.
inline BOOL DrawPicture(HDC dc, const Surface& picture, Area to) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    to.corner = to.corner + context->Origin();
    if (context->DrawsVectors())
        VectorCanvas(*context).Draw({picture, AreaOf(picture), to}, {.toPremultiplied = Premultiplied});
    else if (context->Pixels())
        Transfer{picture, AreaOf(picture), to}.Run(*context->Pixels(), context->Clip(), LayRowOver);
    return TRUE;
}

} // namespace Platform
