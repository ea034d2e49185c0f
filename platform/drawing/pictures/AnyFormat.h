#pragma once

#include "platform/drawing/pictures/Formats.h"

namespace Platform {

enum class PictureFormat { Unknown, Png, Jpeg, Gif, Bmp, Ico };

/// By the file's first bytes alone.
PictureFormat FormatOf(FileBytes file);

/// That of ReadPicture, from the header alone.
SIZE ReadPictureSize(FileBytes file);

/// The largest page of an icon, or a GIF's screen with its first frame. `takeIconsMask` gives an icon alpha (ReadIco).
fipWinImage ReadPicture(FileBytes file, bool takeIconsMask);

/// Every size of an icon, with alpha, every frame of a GIF as it is shown, or the one picture of another file. Those
/// that can't be read are left out. Together they are no larger than the largest sane picture.
std::vector<fipWinImage> ReadPages(FileBytes file);

/// In place of a GIF, a PNG.
std::string WritePicture(const fipWinImage& picture, PictureFormat format);

} // namespace Platform
