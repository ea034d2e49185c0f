#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace Tesvil {

using byte_span = std::span<const std::uint8_t>;

inline byte_span as_bytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

inline std::string_view as_text(byte_span bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// Throws std::runtime_error "read beyond EOF".
[[noreturn]] void throw_beyond_eof();

/// Reads exactly count bytes at an offset of a reader, a view or a memory file, or throws "read beyond EOF".
template <class Source>
void read_exact(const Source& source, std::uint32_t offset, void* buffer, std::uint32_t count) {
    if (count != 0 && source.read(offset, buffer, count) != count)
        throw_beyond_eof();
}

} // namespace Tesvil
