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

struct Contraction {
    std::u16string_view head, tail, word;
};

constexpr Contraction kContractions[] = {
    {u"пр", u"т", u"проспект"}, {u"пр", u"кт", u"проспект"},   {u"пр", u"д", u"проезд"},    {u"б", u"р", u"бульвар"},
    {u"р", u"н", u"район"},     {u"мкр", u"н", u"микрорайон"}, {u"м", u"н", u"микрорайон"}, {u"кв", u"л", u"квартал"},
};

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

/// Takes from the front of a text the characters of one class; separators give an empty word.
Word TakeWord(std::wstring_view& text) {
    const CharacterClass kind = ClassOf(text.front());
    Word word;
    for (; !text.empty() && ClassOf(text.front()) == kind; text.remove_prefix(1))
        if (kind != CharacterClass::Separator && word.size() < kMaxWordLength)
            word += Folded(text.front());
    return word;
}

/// When the word and what follows it are a contraction, takes that from the text and gives the word in full.
Word WrittenOut(Word word, std::wstring_view& rest) {
    if (rest.size() < 2 || rest.front() != L'-')
        return word;
    std::wstring_view behindTail = rest.substr(1);
    const Word tail = TakeWord(behindTail);
    for (const Contraction& contraction : kContractions) {
        if (word == contraction.head && tail == contraction.tail) {
            rest = behindTail;
            return Word(contraction.word);
        }
    }
    return word;
}

} // namespace

std::vector<Word> SplitWords(std::wstring_view text) {
    std::vector<Word> words;
    while (!text.empty()) {
        Word word = TakeWord(text);
        if (word.empty())
            continue;
        // It stands for "№", which is no word.
        if (IsNumber(word) && !words.empty() && words.back() == u"номер")
            words.pop_back();
        words.push_back(WrittenOut(std::move(word), text));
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
