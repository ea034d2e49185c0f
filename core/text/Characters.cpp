#include "core/text/Characters.h"

#include <clocale>
#include <cwctype>

bool IsLetterOrDigit(wchar_t character) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return unicode ? iswalnum_l(character, unicode) : std::iswalnum(character);
}

bool IsSpace(wchar_t character) {
    constexpr std::wstring_view kOtherSpaces = L"\x85\u00A0\u1680\u2028\u2029\u202F\u205F\u3000";
    if (character < 0x80)
        return character == L' ' || (character >= L'\t' && character <= L'\r');
    return (character >= 0x2000 && character <= 0x200A) || kOtherSpaces.find(character) != kOtherSpaces.npos;
}

std::wstring_view TrimmedLeft(std::wstring_view text) {
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    return text;
}

std::wstring_view TrimmedRight(std::wstring_view text) {
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);
    return text;
}

std::wstring_view Trimmed(std::wstring_view text) {
    return TrimmedLeft(TrimmedRight(text));
}
