#pragma once

#include <bit>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

// Appends the values that Compressed.h reads, in their shortest form, to a std::string or a vector of bytes.

namespace Tesvil {

/// How many bytes the value takes.
constexpr unsigned compressed_integral_length(std::uint32_t value) {
    return (std::bit_width(value | 1) + 6) / 7;
}

/// The bytes that follow a wide string's length.
std::string encode_wide_string(std::wstring_view text);

template <class Buffer>
void append_bytes(Buffer& buffer, std::string_view bytes) {
    buffer.insert(buffer.end(), bytes.begin(), bytes.end());
}

/// Name the width at the call: append_little_endian<std::uint16_t>(buffer, 7).
template <class Number, class Buffer>
void append_little_endian(Buffer& buffer, std::type_identity_t<Number> value) {
    static_assert(std::endian::native == std::endian::little && std::is_arithmetic_v<Number>);
    for (const char byte : std::string_view(reinterpret_cast<const char*>(&value), sizeof value))
        buffer.push_back(byte);
}

template <class Buffer>
void append_compressed_integral(Buffer& buffer, std::uint32_t value) {
    unsigned following = compressed_integral_length(value) - 1;
    buffer.push_back(static_cast<char>(0xFF00 >> following | std::uint64_t{value} >> 8 * following));
    while (following-- > 0)
        buffer.push_back(static_cast<char>(value >> 8 * following));
}

template <class Buffer>
void append_byte_string(Buffer& buffer, std::string_view bytes) {
    append_compressed_integral(buffer, static_cast<std::uint32_t>(bytes.size()));
    append_bytes(buffer, bytes);
}

template <class Buffer>
void append_wide_string(Buffer& buffer, std::wstring_view text) {
    append_byte_string(buffer, encode_wide_string(text));
}

} // namespace Tesvil
