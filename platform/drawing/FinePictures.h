#pragma once

#include "platform/drawing/raster/Surface.h"

#include <functional>

using cairo_t = struct _cairo;
using cairo_surface_t = struct _cairo_surface;

// Beside each picture that is rendered from outlines (resources/README.md, "Icons") the build keeps a larger one. Code
// that loads, copies or recolours a picture knows nothing of it: it is found by the plain one's pixels when that is
// first drawn on a fine screen, and stays with it from then on. It is looked for again only when the pixels have
// changed, for many hold a bitmap's memory and may write there at any time. A picture that has one colour is found in
// any other too.
namespace Platform {

/// Null when there is none, and on a plain screen. The colours of the result are multiplied by their alpha; those of
/// the picture, when it says so.
std::shared_ptr<const Surface> FindFinePicture(const Surface& picture, bool isPremultiplied);

/// For bitmaps that are made of one picture again and again: what is found for one serves all that share it.
void ShareFinePicture(HBITMAP bitmap, std::shared_ptr<FoundFinePicture> shared);

/// What to draw for a picture of cairo's, given on what: the picture itself, or a larger one that counts as just as
/// large. It lives as long as the picture.
cairo_surface_t* FinestPicture(cairo_t* target, cairo_surface_t* picture);

/// For a picture on which the program has written: does the same on the larger one, and keeps that beside the result,
/// once that is drawn on a fine screen. So `write` owns what it needs; it must leave clear parts alone. The colours of
/// both bitmaps are multiplied by their alpha.
void WriteOnFinePicture(HBITMAP before, HBITMAP after, const std::function<void(HDC)>& write);

/// The same for one to whose colours the program has added light.
void BrightenFinePicture(HBITMAP before, HBITMAP after, COLORREF light);

} // namespace Platform
