#include "core/file/Compressed.h"

#include <stdexcept>

namespace Tesvil {
namespace {

[[noreturn]] void throw_invalid_string() {
    throw std::runtime_error("invalid wide string format");
}

/// The string's own length bounds its parts, so running out of bytes is a fault of the format, not of the source.
inline std::uint32_t read_number(memory_cursor& body) {
    if (body.at_end() || (body.rest()[0] >= 0x80 && compressed_integral_size(body.rest()[0]) > body.remaining()))
        throw_invalid_string();
    return read_compressed_integral(body);
}

inline byte_span read_counted_bytes(memory_cursor& body) {
    const std::uint32_t count = read_number(body);
    if (count == 0 || count > body.remaining())
        throw_invalid_string();
    return body.take(count);
}

inline void widen(byte_span low_bytes, std::uint8_t high_byte, wchar_t* units) {
    for (const std::uint8_t low : low_bytes)
        *units++ = high_byte << 8 | low;
}

} // namespace

void Private::throw_invalid_integral() {
    throw std::runtime_error("invalid compressed integral format");
}

void Private::throw_integer_overflow() {
    throw std::overflow_error("integer overflow");
}

void decode_wide_string(byte_span bytes, std::wstring& text) {
    if (bytes.empty())
        return text.clear();
    memory_cursor body(bytes);
    byte_span low_bytes = read_counted_bytes(body);
    text.resize(low_bytes.size());
    wchar_t* units = text.data();
    if (body.at_end())
        return widen(low_bytes, 0, units);

    const byte_span high_bytes = read_counted_bytes(body);
    const auto kinds = static_cast<std::uint32_t>(high_bytes.size());
    while (!low_bytes.empty()) {
        const std::uint32_t run = read_number(body);
        const std::size_t length = run < kinds ? low_bytes.size() : run / kinds;
        if (length > low_bytes.size())
            throw_invalid_string();
        widen(low_bytes.first(length), high_bytes[run % kinds], units);
        low_bytes = low_bytes.subspan(length);
        units += length;
    }
    if (!body.at_end())
        throw_invalid_string();
}

} // namespace Tesvil
