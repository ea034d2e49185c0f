#pragma once

#include "platform/Types.h"

#include <span>
#include <vector>

// The bytes of ".bmp" files.
namespace jqMap {

class MemoryBitmap;

/// A 24-bit file of width x height colours, which are given with the top row first.
std::vector<BYTE> MakeBitmapFile(int width, int height, std::span<const COLORREF> colours);

/// Puts the file header before a bitmap that has none, as resources store them.
std::vector<BYTE> AddBitmapFileHeader(std::span<const BYTE> bitmap);

/// False for a file that can't be read.
bool DecodeBitmapFile(std::span<const BYTE> file, MemoryBitmap& bitmap);

} // namespace jqMap
