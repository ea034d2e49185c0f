#pragma once

#include "core/file/MemoryCursor.h"

#include <string>

// The compressed values of the data files; CompressedWriter.h makes them.
//
// integer       1 to 5 bytes, most significant first. The leading one-bits of the first byte count the bytes that
//               follow; its bits after the first zero begin the value. 0xF8 to 0xFB begin integers of 6 to 9 bytes,
//               which are too wide to be read.
// byte string   integer length, bytes.
// wide string   a byte string, empty for the empty text, that holds: integer n, the low bytes of n UTF-16 units, and,
//               unless all high bytes are 0: integer k, a table of k high bytes, and integers v until all units are
//               covered. Each gives entry v % k to the next v / k units, or to all the rest when that is 0.

namespace Tesvil {

constexpr unsigned kLongestCompressedIntegral = 9;

namespace Private {
[[noreturn]] void throw_invalid_integral();
[[noreturn]] void throw_integer_overflow();
} // namespace Private

/// The length, 1 to 9. Throws std::runtime_error "invalid compressed integral format" from 0xFC on.
inline unsigned compressed_integral_size(std::uint8_t first) {
    if (first < 0xF8) [[likely]]
        return std::countl_one(first) + 1;
    if (first >= 0xFC)
        Private::throw_invalid_integral();
    return 6 + (first & 3);
}

/// Throws std::overflow_error "integer overflow" for more than 32 bits. Null gives 0.
inline std::uint32_t decode_compressed_integral(const std::uint8_t* bytes, unsigned length) {
    if (!bytes)
        return 0;
    if (length > 5 || (length == 5 && (bytes[0] & 7) != 0)) [[unlikely]]
        Private::throw_integer_overflow();
    std::uint32_t value = bytes[0] & 0xFF >> length;
    for (unsigned i = 1; i < length; ++i)
        value = value << 8 | bytes[i];
    return value;
}

inline std::uint32_t read_compressed_integral(memory_cursor& cursor) {
    const std::uint8_t first = cursor.read_byte();
    if (first < 0x80) [[likely]]
        return first;
    if (first < 0xC0)
        return (first & 0x3F) << 8 | cursor.read_byte();
    const unsigned length = compressed_integral_size(first);
    return decode_compressed_integral(cursor.take(length - 1).data() - 1, length);
}

/// Points into the cursor's memory. It also steps over a wide string without decoding it.
inline std::string_view read_byte_string(memory_cursor& cursor) {
    return as_text(cursor.take(read_compressed_integral(cursor)));
}

/// Decodes the bytes that follow a wide string's length into text, whose memory is used again.
/// Throws std::runtime_error "invalid wide string format".
void decode_wide_string(byte_span body, std::wstring& text);

inline void read_wide_string(memory_cursor& cursor, std::wstring& text) {
    decode_wide_string(as_bytes(read_byte_string(cursor)), text);
}

inline std::wstring read_wide_string(memory_cursor& cursor) {
    std::wstring text;
    read_wide_string(cursor, text);
    return text;
}

} // namespace Tesvil
