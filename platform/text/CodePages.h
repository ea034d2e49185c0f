#pragma once

#include "platform/Types.h"

#include <optional>
#include <string>
#include <string_view>

// The "ANSI" code page is UTF-8.

namespace Platform {

/// Never fail: a malformed sequence or half a surrogate pair becomes U+FFFD.
std::string ToUtf8(std::wstring_view text);
std::wstring FromUtf8(std::string_view bytes);

/// A character that the code page lacks becomes "?".
std::string ToCp1251(std::wstring_view text);
std::wstring FromCp1251(std::string_view bytes);

/// Two bytes for each unit, low byte first. An odd last byte is dropped.
std::string ToUtf16Bytes(std::wstring_view text);
std::wstring FromUtf16Bytes(std::string_view bytes);

constexpr bool IsHighSurrogate(char32_t unit) {
    return unit >= 0xD800 && unit <= 0xDBFF;
}

constexpr bool IsLowSurrogate(char32_t unit) {
    return unit >= 0xDC00 && unit <= 0xDFFF;
}

constexpr char32_t JoinSurrogates(char32_t high, char32_t low) {
    return ((high & 0x3FF) << 10 | (low & 0x3FF)) + 0x10000;
}

constexpr char32_t kLastCodePoint = 0x10FFFF;

/// Append one code point, unchecked: as one to four bytes, or as one unit or a surrogate pair.
void AppendUtf8(std::string& bytes, char32_t codePoint);
void AppendUtf16(std::wstring& text, char32_t codePoint);

/// The value of a sequence whose lead and continuation bytes fit together. Overlong forms and surrogates pass.
struct Utf8Sequence {
    char32_t codePoint;
    std::size_t length;
};

/// The sequence at the start of a text that is not empty; nothing when it is broken or beyond the last code point.
std::optional<Utf8Sequence> ReadUtf8Sequence(std::string_view bytes);

} // namespace Platform
