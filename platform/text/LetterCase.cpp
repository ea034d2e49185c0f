#include "platform/text/LetterCase.h"

#include <clocale>
#include <cwctype>

namespace Platform {

wchar_t FoldCase(wchar_t letter) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return static_cast<wchar_t>(unicode ? towlower_l(letter, unicode) : std::towlower(letter));
}

std::wstring FoldCase(std::wstring_view text) {
    std::wstring folded(text);
    for (wchar_t& letter : folded)
        letter = FoldCase(letter);
    return folded;
}

bool EqualInAnyCase(std::wstring_view a, std::wstring_view b) {
    return a.size() == b.size() && FoldCase(a) == FoldCase(b);
}

bool ContainsInAnyCase(std::wstring_view text, std::wstring_view sought) {
    return FoldCase(text).find(FoldCase(sought)) != std::wstring::npos;
}

} // namespace Platform
