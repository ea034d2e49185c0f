#include "platform/text/CodePages.h"

#include <bit>

namespace Platform {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

/// Bytes 0x80 to 0xBF of code page 1251; the alphabet follows in order.
constexpr std::wstring_view kCp1251Signs =
    L"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\x98™љ›њќћџ\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕї";
constexpr unsigned kFirstSign = 0x80;
constexpr unsigned kFirstLetter = 0xC0;
static_assert(kCp1251Signs.size() == kFirstLetter - kFirstSign);

bool IsSurrogate(char32_t unit) {
    return IsHighSurrogate(unit) || IsLowSurrogate(unit);
}

std::size_t Utf8Length(char32_t codePoint) {
    return codePoint < 0x80 ? 1 : codePoint < 0x800 ? 2 : codePoint < 0x10000 ? 3 : 4;
}

/// The code point at the position, which moves past it.
char32_t NextCodePoint(std::wstring_view text, std::size_t& at) {
    const char32_t unit = text[at++];
    if (IsHighSurrogate(unit) && at < text.size() && IsLowSurrogate(text[at]))
        return JoinSurrogates(unit, text[at++]);
    return IsSurrogate(unit) || unit > kLastCodePoint ? kReplacement : unit;
}

char Cp1251Byte(char32_t codePoint) {
    if (codePoint < kFirstSign)
        return static_cast<char>(codePoint);
    if (codePoint >= U'А' && codePoint <= U'я')
        return static_cast<char>(codePoint - U'А' + kFirstLetter);
    const std::size_t index = kCp1251Signs.find(static_cast<wchar_t>(codePoint));
    return index == kCp1251Signs.npos ? '?' : static_cast<char>(kFirstSign + index);
}

wchar_t Cp1251Character(unsigned char byte) {
    if (byte < kFirstSign)
        return byte;
    return byte < kFirstLetter ? kCp1251Signs[byte - kFirstSign] : L'А' + (byte - kFirstLetter);
}

// Large files consist of these characters, and to append them one by one takes most of the time. Both take those of one
// and two bytes from the start, at most a block of them, and tell how much they have taken.

std::size_t AppendPlainUtf8(std::string& bytes, std::wstring_view text) {
    char block[256];
    std::size_t size = 0, taken = 0;
    for (; taken < text.size() && size + 2 <= sizeof block; ++taken) {
        const auto unit = static_cast<unsigned>(text[taken]);
        if (unit >= 0x800)
            break;
        if (unit >= 0x80)
            block[size++] = static_cast<char>(0xC0 | unit >> 6);
        block[size++] = static_cast<char>(unit < 0x80 ? unit : 0x80 | (unit & 0x3F));
    }
    bytes.append(block, size);
    return taken;
}

std::size_t AppendPlainText(std::wstring& text, std::string_view bytes) {
    wchar_t block[128];
    std::size_t size = 0, taken = 0;
    while (taken < bytes.size() && size < std::size(block)) {
        const auto lead = static_cast<unsigned char>(bytes[taken]);
        const bool isPair =
            lead >= 0xC2 && lead < 0xE0 && taken + 1 < bytes.size() && (bytes[taken + 1] & 0xC0) == 0x80;
        if (lead >= 0x80 && !isPair)
            break;
        block[size++] = isPair ? (lead & 0x1F) << 6 | (bytes[taken + 1] & 0x3F) : lead;
        taken += isPair ? 2 : 1;
    }
    text.append(block, size);
    return taken;
}

} // namespace

void AppendUtf8(std::string& bytes, char32_t codePoint) {
    constexpr unsigned char kLeads[] = {0x00, 0xC0, 0xE0, 0xF0};
    std::size_t following = Utf8Length(codePoint) - 1;
    bytes += static_cast<char>(kLeads[following] | codePoint >> 6 * following);
    while (following-- > 0)
        bytes += static_cast<char>(0x80 | (codePoint >> 6 * following & 0x3F));
}

void AppendUtf16(std::wstring& text, char32_t codePoint) {
    if (codePoint <= 0xFFFF) {
        text += static_cast<wchar_t>(codePoint);
        return;
    }
    text += static_cast<wchar_t>(0xD800 | (codePoint - 0x10000) >> 10);
    text += static_cast<wchar_t>(0xDC00 | (codePoint & 0x3FF));
}

std::optional<Utf8Sequence> ReadUtf8Sequence(std::string_view bytes) {
    const auto lead = static_cast<unsigned char>(bytes.front());
    const std::size_t length = std::countl_one(lead);
    if (length == 0)
        return Utf8Sequence{lead, 1};
    if (length == 1 || length > 4 || length > bytes.size())
        return std::nullopt;

    char32_t codePoint = lead & 0x7F >> length;
    for (const char byte : bytes.substr(1, length - 1)) {
        if ((byte & 0xC0) != 0x80)
            return std::nullopt;
        codePoint = codePoint << 6 | (byte & 0x3F);
    }
    if (codePoint > kLastCodePoint)
        return std::nullopt;
    return Utf8Sequence{codePoint, length};
}

std::string ToUtf8(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t at = 0; at < text.size();)
        if (const std::size_t plain = AppendPlainUtf8(bytes, text.substr(at)))
            at += plain;
        else
            AppendUtf8(bytes, NextCodePoint(text, at));
    return bytes;
}

std::wstring FromUtf8(std::string_view bytes) {
    std::wstring text;
    // Russian letters take two bytes each, and many texts are kept for long.
    text.reserve(std::ranges::count_if(bytes, [](char byte) { return (byte & 0xC0) != 0x80; }));
    while (!bytes.empty()) {
        if (const std::size_t plain = AppendPlainText(text, bytes)) {
            bytes.remove_prefix(plain);
            continue;
        }
        const auto [codePoint, length] = ReadUtf8Sequence(bytes).value_or(Utf8Sequence{kReplacement, 1});
        const bool wellFormed = length == Utf8Length(codePoint) && !IsSurrogate(codePoint);
        AppendUtf16(text, wellFormed ? codePoint : kReplacement);
        bytes.remove_prefix(length);
    }
    return text;
}

std::string ToCp1251(std::wstring_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t at = 0; at < text.size();)
        bytes += Cp1251Byte(NextCodePoint(text, at));
    return bytes;
}

std::wstring FromCp1251(std::string_view bytes) {
    std::wstring text(bytes.size(), 0);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        text[i] = Cp1251Character(bytes[i]);
    return text;
}

std::string ToUtf16Bytes(std::wstring_view text) {
    std::string bytes(2 * text.size(), 0);
    for (std::size_t i = 0; i < text.size(); ++i) {
        bytes[2 * i] = static_cast<char>(text[i]);
        bytes[2 * i + 1] = static_cast<char>(text[i] >> 8);
    }
    return bytes;
}

std::wstring FromUtf16Bytes(std::string_view bytes) {
    std::wstring text(bytes.size() / 2, 0);
    for (std::size_t i = 0; i < text.size(); ++i)
        text[i] = static_cast<BYTE>(bytes[2 * i]) | static_cast<BYTE>(bytes[2 * i + 1]) << 8;
    return text;
}

} // namespace Platform
