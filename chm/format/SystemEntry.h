#pragma once

#include <cstdint>

/// The entry that describes a help file: a version of 4 bytes, then records of a code and a length, of 2 bytes each,
/// and that many bytes. Numbers have their low byte first; a text ends with a zero.
namespace SystemEntry {

constexpr const wchar_t* kPath = L"/#SYSTEM";
constexpr std::uint32_t kVersion = 3;
constexpr std::uint16_t kDefaultPage = 2;

} // namespace SystemEntry
