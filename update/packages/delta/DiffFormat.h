#pragma once

#include <cstdint>
#include <string_view>

// update/PACKAGES.md describes the format.

namespace DiffLib {

constexpr std::string_view kMagic = "$DF3$";

/// A command's word with this bit inserts bytes of the diff; without it, it copies bytes of the source.
constexpr std::uint16_t kInsertBit = 0x8000;
constexpr std::uint32_t kLongestCopy = 0x7FFF;
constexpr std::uint32_t kLongestInsert = 0x3FFF;

} // namespace DiffLib
