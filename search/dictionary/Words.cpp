#include "search/dictionary/Words.h"

#include "core/Exceptions.h"
#include "core/text/Characters.h"
#include "core/text/RussianCase.h"
#include "core/text/Utf8.h"

#include <algorithm>
#include <libstemmer.h>

namespace UniSearch::Dictionary {
namespace {

enum class CharacterClass { Separator, Letter, Digit };

CharacterClass ClassOf(wchar_t character) {
    if (IsDigit(character))
        return CharacterClass::Digit;
    return IsLetterOrDigit(character) ? CharacterClass::Letter : CharacterClass::Separator;
}

char16_t Folded(wchar_t character) {
    const wchar_t lower = ToLowerRu(character);
    return static_cast<char16_t>(lower == L'ё' ? L'е' : lower);
}

bool StartsCharacter(sb_symbol utf8Byte) {
    return (utf8Byte & 0xC0) != 0x80;
}

} // namespace

std::vector<Word> SplitWords(std::wstring_view text) {
    std::vector<Word> words;
    CharacterClass previous = CharacterClass::Separator;
    for (const wchar_t character : text) {
        const CharacterClass current = ClassOf(character);
        if (current != CharacterClass::Separator) {
            if (current != previous)
                words.emplace_back();
            if (words.back().size() < kMaxWordLength)
                words.back() += Folded(character);
        }
        previous = current;
    }
    return words;
}

bool IsNumber(std::u16string_view word) {
    return !word.empty() && IsDigit(word.front());
}

Stemmer::Stemmer() : m_stemmer(sb_stemmer_new("russian", "UTF_8"), sb_stemmer_delete) {
    if (!m_stemmer)
        throw Tesvil::exception("Russian stemmer is absent");
}

std::size_t Stemmer::StemLength(std::u16string_view word) {
    const std::string utf8 = WideToUtf8(std::wstring(word.begin(), word.end()));
    const sb_symbol* stem = sb_stemmer_stem(m_stemmer.get(), reinterpret_cast<const sb_symbol*>(utf8.data()),
                                            static_cast<int>(utf8.size()));
    if (!stem)
        throw std::bad_alloc();
    const std::size_t length = std::count_if(stem, stem + sb_stemmer_length(m_stemmer.get()), StartsCharacter);
    return length == 0 ? word.size() : length;
}

} // namespace UniSearch::Dictionary
