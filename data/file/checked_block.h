#pragma once

#include "core/file/FileView.h"
#include "data/file/i_progress.h"

#include <cstdint>

namespace VeskData {

/// The CRC-32 of the view. The progress may be null; cancelling raises "crc check canceled".
std::uint32_t block_crc(const Tesvil::file_view& data, i_progress* progress);

/// The data of a block, which follows its CRC and the padding that aligns it in the file.
/// With `verify`, data that does not match the CRC raises "crc check failed".
Tesvil::file_view read_block(const Tesvil::file_view& block, bool verify, i_progress* progress = nullptr,
                             std::uint32_t alignment = 1);

} // namespace VeskData
