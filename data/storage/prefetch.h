#pragma once

#include "core/file/Bytes.h"

#include <algorithm>
#include <cstddef>

namespace VeskData {

/// A hint: any address will do, and no page is read from the disk for it.
inline void prefetch_line(const void* address) {
    __builtin_prefetch(address);
    // Otherwise GCC finds that a function of nothing but hints has no effect, and drops the calls to it.
    asm volatile("");
}

/// Asks the processor for the first few hundred of the bytes, all at once. Passing values by their lengths would wait
/// for one line of memory after the other.
inline void prefetch_bytes(Tesvil::byte_span bytes) {
    constexpr std::size_t kCacheLine = 64;
    constexpr std::size_t kLongestPrefetch = 8 * kCacheLine;
    const std::size_t size = std::min(bytes.size(), kLongestPrefetch);
    for (std::size_t offset = 0; offset < size; offset += kCacheLine)
        prefetch_line(bytes.data() + offset);
    prefetch_line(bytes.data() + size);
}

} // namespace VeskData
