#pragma once

#include "core/file/Bytes.h"

#include <memory>
#include <optional>
#include <vector>

class fipWinImage;

/// The picture in the bytes of a PNG, GIF, JPEG, ICO or BMP file; null for anything else. `takeIconsMask` gives that of
/// an icon file alpha. Never throws for bad data.
std::shared_ptr<fipWinImage> LoadImageFromMemory(Tesvil::byte_span bytes, bool takeIconsMask = false);

/// Every size of an icon, every frame of a GIF as it is shown, or the one picture of another file. Pictures that cannot
/// be read are left out; nothing for bytes of an unknown format. Never throws for bad data.
std::optional<std::vector<std::shared_ptr<fipWinImage>>> LoadImagePagesFromMemory(Tesvil::byte_span bytes);
