#pragma once

#include "platform/drawing/FinePictures.h"
#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/drawing/vector/VectorCanvas.h"

namespace Platform {

/// A logical area in the surface's pixels.
inline Area OnSurface(const DeviceContext& context, const Area& area) {
    const Area units{area.corner + context.Origin(), area.width, area.height};
    return context.GetFineness().IsPlain() ? units : Scaled(units, context.GetFineness());
}

/// Draws the larger one of a picture that would have to be enlarged. False when there is none, or no need.
inline bool DrawFinely(const DeviceContext& context, const Surface& picture, const Area& to, bool isPremultiplied,
                       const PictureLook& look) {
    if (to.width <= picture.Width() || context.Clip().IsEmpty())
        return false;
    const auto fine = FindFinePicture(picture, isPremultiplied);
    if (fine)
        VectorCanvas(context).Draw({*fine, AreaOf(*fine), to}, look);
    return fine != nullptr;
}

/// Draws a picture of an icon or an image list, whose colours are not multiplied by their alpha, on a logical area.
inline BOOL DrawPicture(HDC dc, const Surface& picture, const Area& area) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const Area to = OnSurface(*context, area);
    if (DrawFinely(*context, picture, to, false, {.toPremultiplied = std::identity()}))
        return TRUE;
    if (context->DrawsVectors())
        VectorCanvas(*context).Draw({picture, AreaOf(picture), to}, {.toPremultiplied = Premultiplied});
    else if (context->Pixels())
        Transfer{picture, AreaOf(picture), to}.Run(*context->Pixels(), context->Clip(), LayRowOver);
    return TRUE;
}

} // namespace Platform
