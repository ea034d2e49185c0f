#pragma once

#include "platform/drawing/ImageList.h"

class fipWinImage;

/// Adds a copy of the picture with its transparency, and returns its index; -1 on failure. A bitmap from
/// fipWinImage::createBitmap won't do for a list, whose colours are not multiplied by their alpha.
int AddToImageList(HIMAGELIST list, const fipWinImage& picture);
