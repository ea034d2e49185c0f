#pragma once

#include "platform/drawing/Icons.h"

#include <span>
#include <string>

// Picture files from outside.

namespace Platform {

/// An icon of that size, the caller's, from a PNG, JPEG, GIF, BMP or icon file. A larger picture is made smaller, in
/// its proportions; a smaller one stands in the middle. Null for any other file, and for one that can't be read.
HICON CreateIconFromPictureFile(std::span<const BYTE> bytes, SIZE size);

/// Such a file that holds the same picture, in its proportions, at no more than that size; in place of a GIF, a PNG.
/// Empty when it isn't larger, and for a file that can't be read.
std::string ShrinkPictureFile(std::span<const BYTE> bytes, SIZE most);

/// A PNG file of the same picture, `scale` times as large but at no more than that size. Each channel of its pixels is
/// multiplied by that of `tint`, 0xAARRGGBB. Empty for a file that can't be read.
std::string FinishPictureFile(std::span<const BYTE> bytes, SIZE most, double scale, DWORD tint);

constexpr unsigned kMostPicturePixels = 8192 * 8192;

/// No larger picture is read or made.
bool IsSanePictureSize(unsigned width, unsigned height);

} // namespace Platform
