#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

/// What reader and writer of a city data file agree on. The format is described in data/FORMAT.md.
namespace VeskData {

using byte_string = std::vector<std::uint8_t>;

inline constexpr std::array<std::uint8_t, 5> kSignature = {0x07, 'V', 'D', 'F', 0xEF};
inline constexpr std::uint8_t kHeaderVersion = 1;
inline constexpr std::uint32_t kAlignedDataAlignment = 4;

/// The bytes between a file offset and the next multiple of the alignment.
constexpr std::uint32_t padding_before(std::uint32_t offset, std::uint32_t alignment) {
    return (alignment - offset % alignment) % alignment;
}

/// Every byte of a text or picture column's data is stored XORed with this one.
inline constexpr std::uint8_t kScrambleByte = 0xA7;

/// Rows count from 1; a reference of 0 means none.
inline constexpr std::uint32_t kFirstRow = 1;

/// The last entry of a key directory: above every key.
inline constexpr std::uint32_t kSentinelKey = 0xFFFFFFFF;
inline constexpr std::uint32_t kBlockEntrySize = 8;
inline constexpr std::uint32_t kValueEntrySize = 4;

// Parts of the main block. The quick-data block has a part of tables too.
inline constexpr std::string_view kTablesPart = "data";
inline constexpr std::string_view kOptionsPart = "opt";
inline constexpr std::string_view kMapPart = "map";
inline constexpr std::string_view kUiPart = "VeskUI";
inline constexpr std::string_view kTransportPart = "ctrmt";

// Parts of a column or an index.
inline constexpr std::string_view kRowDirectoryPart = "dir";
inline constexpr std::string_view kValueDirectoryPart = "idir";
inline constexpr std::string_view kKeyDirectoryPart = "xdir";
inline constexpr std::string_view kValuesPart = "data";

} // namespace VeskData
