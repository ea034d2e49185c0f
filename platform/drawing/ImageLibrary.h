#pragma once

// The one way to include FreeImage and FreeImagePlus: they get the platform's types instead of declaring their own.

#include "platform/drawing/Bitmaps.h"

using INT64 = std::int64_t;
using UINT64 = std::uint64_t;

struct tagRGBTRIPLE {
    BYTE rgbtBlue;
    BYTE rgbtGreen;
    BYTE rgbtRed;
};
using RGBTRIPLE = tagRGBTRIPLE;

#define _WINDOWS_
#include <FreeImagePlus.h>
