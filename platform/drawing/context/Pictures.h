#pragma once

#include "platform/drawing/FinePictures.h"
#include "platform/drawing/context/DeviceContext.h"
#include "platform/drawing/raster/Blending.h"
#include "platform/drawing/raster/Transfer.h"
#include "platform/drawing/vector/VectorCanvas.h"

namespace Platform {

/// A logical area in the surface's pixels.
inline Area OnSurface(const DeviceContext& context, const Area& area) {
    const Area units{area.corner + context.Origin(), area.width, area.height};
    return context.GetFineness().IsPlain() ? units : Scaled(units, context.GetFineness());
}

/// Whether a picture has too few pixels for a fine screen. There it looks better smooth than in squares.
inline bool MustEnlarge(const DeviceContext& context, const Transfer& transfer) {
    return !context.GetFineness().IsPlain() &&
           (transfer.to.width > transfer.from.width || transfer.to.height > transfer.from.height);
}

/// Draws the same part of the larger one of a picture that would have to be enlarged. False when there is none, or no
/// need.
inline bool DrawFinely(const DeviceContext& context, const Transfer& transfer, bool isPremultiplied,
                       const PictureLook& look) {
    const auto& [picture, from, to, averages, keeps] = transfer;
    if ((to.width <= from.width && to.height <= from.height) || context.Clip().IsEmpty())
        return false;
    const auto fine = FindFinePicture(picture, isPremultiplied);
    if (fine)
        VectorCanvas(context).Draw({*fine, Scaled(from, Fineness(double(fine->Width()) / picture.Width())), to}, look);
    return fine != nullptr;
}

/// Draws a picture of an icon or an image list, whose colours are not multiplied by their alpha, on a logical area. The
/// opacity is in percent.
inline BOOL DrawPicture(HDC dc, const Surface& picture, const Area& area, unsigned opacity = 100) {
    const DeviceContext* context = FindContext(dc);
    if (!context)
        return FALSE;
    const Area to = OnSurface(*context, area);
    const auto fadeFine = [opacity](Pixel pixel) { return Scaled(pixel, kOpaque * opacity / 100); };
    if (DrawFinely(*context, {picture, AreaOf(picture), to}, false, {.toPremultiplied = fadeFine}))
        return TRUE;

    Surface faded = picture.Copy(picture.Bounds());
    ChangePixels(faded, [opacity](Pixel pixel, int, int) {
        return (pixel & kColourBits) | AlphaOf(pixel) * opacity / 100 << kAlphaShift;
    });
    const Transfer transfer{faded, AreaOf(faded), to};
    if (context->DrawsVectors() || MustEnlarge(*context, transfer))
        VectorCanvas(*context).Draw(transfer, {.toPremultiplied = Premultiplied});
    else if (context->Pixels())
        transfer.Run(*context->Pixels(), context->Clip(), LayRowOver);
    return TRUE;
}

} // namespace Platform
