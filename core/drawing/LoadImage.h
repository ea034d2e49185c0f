#pragma once

#include "core/file/Bytes.h"
#include "platform/Types.h"

#include <memory>
#include <optional>
#include <vector>

class fipWinImage;

/// The picture in the bytes of a PNG, GIF, JPEG, ICO or BMP file; null for anything else. Never throws for bad data.
std::shared_ptr<fipWinImage> LoadImageFromMemory(Tesvil::byte_span bytes);

/// Every size of an icon, every frame of a GIF as it is shown, or the one picture of another file. Pictures that cannot
/// be read are left out; nothing for bytes of an unknown format. Never throws for bad data.
std::optional<std::vector<std::shared_ptr<fipWinImage>>> LoadImagePagesFromMemory(Tesvil::byte_span bytes);

// For who plays an animation that is seldom seen to its end: it takes long to decode as a whole.

/// Of all frames; read from the header alone.
SIZE ReadGifSize(Tesvil::byte_span gif);

/// As it is shown, with the time that it stays. Null when there is none of that number, which counts from 0.
std::shared_ptr<fipWinImage> LoadGifFrame(Tesvil::byte_span gif, int frame);
