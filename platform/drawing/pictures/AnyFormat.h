#pragma once

#include "platform/drawing/pictures/Formats.h"

namespace Platform {

enum class PictureFormat { Unknown, Png, Jpeg, Gif, Bmp, Ico };

/// By the file's first bytes alone.
PictureFormat FormatOf(FileBytes file);

SIZE ReadPictureSize(FileBytes file);

/// The first picture. `takeIconsMask` gives that of an icon file alpha (ReadIco).
fipWinImage ReadPicture(FileBytes file, bool takeIconsMask);

/// Every size of an icon, with alpha, every frame of a GIF as it is shown, or the one picture of another file. Those
/// that can't be read are left out. Together they are no larger than the largest sane picture.
std::vector<fipWinImage> ReadPages(FileBytes file);

/// Empty for a GIF.
std::string WritePicture(const fipWinImage& picture, PictureFormat format);

} // namespace Platform
