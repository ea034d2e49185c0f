#include "core/text/Hyphenation.h"

#include "core/text/RussianCase.h"

#include <algorithm>
#include <span>
#include <vector>

namespace {

enum Kind { Other, Vowel, Consonant, Sign, Hyphen };

Kind KindOf(wchar_t character) {
    const wchar_t letter = ToLowerRu(character);
    const auto isOneOf = [letter](std::wstring_view letters) { return letters.find(letter) != letters.npos; };
    if (isOneOf(L"аеёиоуыэюя"))
        return Vowel;
    if (isOneOf(L"йъь"))
        return Sign;
    if (letter >= L'б' && letter <= L'щ')
        return Consonant;
    return letter == L'-' ? Hyphen : Other;
}

/// Whether the rest of a word, of which at least two characters are given, has a vowel and is more than that vowel.
bool MakesSyllable(std::span<const Kind> rest) {
    if (rest[0] == Vowel)
        return rest[1] != Other;
    const auto stop = std::ranges::find_if(rest, [](Kind kind) { return kind != Consonant && kind != Sign; });
    return stop != rest.end() && *stop == Vowel;
}

/// The mark that goes between the current character and the rest, or 0.
wchar_t MarkAfter(Kind previous, Kind current, std::span<const Kind> rest) {
    if (!MakesSyllable(rest))
        return 0;
    const auto next = [&](Kind first, Kind second) { return rest[0] == first && rest[1] == second; };
    switch (current) {
    case Vowel:
        return previous == Consonant && (next(Consonant, Vowel) || next(Vowel, Consonant)) ? kOptionalHyphen : 0;
    case Consonant: return previous == Vowel && next(Consonant, Sign) ? kOptionalHyphen : 0;
    case Sign: return kOptionalHyphen;
    case Hyphen: return kBreakAfterHyphen;
    default: return 0;
    }
}

} // namespace

std::wstring HyphenateRu(std::wstring_view text) {
    std::vector<Kind> kinds(text.size());
    std::ranges::transform(text, kinds.begin(), KindOf);

    std::wstring result;
    int letters = 0;
    wchar_t mark = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        result += text[i];
        letters = kinds[i] == Other || mark == kBreakAfterHyphen ? 0 : letters;
        letters += kinds[i] != Other;
        const bool mayBreak = letters >= 2 && mark != kOptionalHyphen && i + 2 < text.size();
        mark = mayBreak ? MarkAfter(kinds[i - 1], kinds[i], std::span(kinds).subspan(i + 1)) : 0;
        if (mark)
            result += mark;
    }
    return result;
}
