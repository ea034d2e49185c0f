#pragma once

#include "core/file/Bytes.h"

#include <memory>

class fipWinImage;

/// The picture in the bytes of a PNG, GIF, JPEG, ICO or BMP file; null for anything else. Never throws for bad data.
std::shared_ptr<fipWinImage> LoadImageFromMemory(Tesvil::byte_span bytes);
