#pragma once

#include <cstdint>
#include <span>
#include <string_view>

/// The table that embed.py makes of this folder. Programs read it through platform/system/Resources.h.
namespace Resources {

struct Entry {
    /// "TYPE/NAME" in upper case, where a number is written as "#12".
    std::string_view key;
    /// Aligned to 8 and followed by a zero byte.
    const unsigned char* bytes;
    std::uint32_t size;
};

/// Sorted by key.
std::span<const Entry> Entries();

/// The section of a program's file that holds its version data, so that other programs can read it: the file version
/// and the product version as two 32-bit halves each, high half first, then pairs of 16-bit language and code page.
constexpr std::string_view kVersionSection = ".vesk.version";

} // namespace Resources
