#pragma once

#include <cstdint>
#include <span>
#include <string_view>

/// What cmake/embed.py puts into a module. Programs read it through Resources.h.
namespace Resources {

struct Entry {
    /// "TYPE/NAME" in upper case, where a number is written as "#12".
    std::string_view key;
    /// Aligned to 8 and followed by a zero byte.
    const unsigned char* bytes;
    std::uint32_t size;
};

/// Sorted by key.
using Table = std::span<const Entry>;

/// The name under which a module exports its table.
constexpr char kTableSymbol[] = "vesk_resources";

/// The section of a program's file that holds its version data, so that other programs can read it: the file version
/// and the product version as two 32-bit halves each, high half first, then pairs of 16-bit language and code page.
constexpr std::string_view kVersionSection = ".vesk.version";

} // namespace Resources
