#include "tools/samplecity/words/Grammar.h"

#include "core/text/RussianCase.h"

namespace SampleCity {
namespace {

bool IsOneOf(wchar_t letter, std::wstring_view letters) {
    return letters.find(letter) != std::wstring_view::npos;
}

} // namespace

WordList Words(std::wstring_view text) {
    constexpr std::wstring_view kSeparator = L", ";
    WordList words;
    while (!text.empty()) {
        words.push_back(text.substr(0, text.find(kSeparator)));
        text.remove_prefix(std::min(text.size(), words.back().size() + kSeparator.size()));
    }
    return words;
}

std::wstring Concat(std::initializer_list<std::wstring_view> pieces) {
    std::wstring text;
    for (const std::wstring_view piece : pieces)
        text += piece;
    return text;
}

std::wstring Capitalised(std::wstring_view text) {
    return ToUpperRu(text.substr(0, 1)).append(text.substr(1));
}

std::wstring Transliterated(std::wstring_view text) {
    static const WordList kLatin =
        Words(L"a, b, v, g, d, e, zh, z, i, y, k, l, m, n, o, p, r, s, t, u, f, h, c, ch, sh, sch, , y, , e, yu, ya");
    std::wstring result;
    for (const wchar_t letter : ToLowerRu(text)) {
        if (letter >= L'а' && letter <= L'я')
            result += kLatin[letter - L'а'];
        else if (letter == L'ё')
            result += L'e';
        else if ((letter >= L'a' && letter <= L'z') || (letter >= L'0' && letter <= L'9'))
            result += letter;
    }
    return result;
}

std::wstring Inflect(std::wstring_view adjective, Gender gender, Case grammaticalCase) {
    // By declension, gender and case; an empty ending leaves the word as it is.
    static constexpr std::wstring_view kEndings[3][3][3] = {
        {{L"", L"", L"ому"}, {L"ая", L"ую", L"ой"}, {L"ое", L"ое", L"ому"}},
        {{L"", L"", L"ему"}, {L"ая", L"ую", L"ей"}, {L"ее", L"ее", L"ему"}},
        {{L"", L"", L"ему"}, {L"яя", L"юю", L"ей"}, {L"ее", L"ее", L"ему"}},
    };
    const std::wstring_view stem = adjective.substr(0, adjective.size() - 2);
    const bool hard = !adjective.ends_with(L"ий") || IsOneOf(stem.back(), L"кгх");
    const int declension = hard ? 0 : IsOneOf(stem.back(), L"жшчщ") ? 1 : 2;
    const std::wstring_view ending = kEndings[declension][static_cast<int>(gender)][static_cast<int>(grammaticalCase)];
    return ending.empty() ? std::wstring(adjective) : Concat({stem, ending});
}

std::wstring Ordinal(unsigned number, Gender gender, Case grammaticalCase) {
    const std::wstring first = Inflect(L"первый", gender, grammaticalCase);
    return std::to_wstring(number) + L'-' + first.substr(first.size() - (first.ends_with(L"му") ? 2 : 1));
}

Gender GenderOf(std::wstring_view noun) {
    if (IsOneOf(noun.back(), L"ая"))
        return Gender::Feminine;
    return IsOneOf(noun.back(), L"оеё") ? Gender::Neuter : Gender::Masculine;
}

} // namespace SampleCity
