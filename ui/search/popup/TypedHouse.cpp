#include "ui/search/popup/TypedHouse.h"

#include "core/text/Characters.h"
#include "core/text/RussianCase.h"
#include "search/dictionary/Words.h"
#include "search/structural/Wording.h"

#include <algorithm>

using UniSearch::Dictionary::IsNumber;
using UniSearch::Dictionary::SplitWords;
using UniSearch::Dictionary::Word;
using UniSearch::Structural::Impl::IsOrdinalEnding;

namespace {

bool IsWing(std::u16string_view word) {
    return std::u16string_view(u"корпус").starts_with(word);
}

/// "25 корп 1", "25к1" and "25/1" are written for the same house.
std::vector<Word> SplitNumber(std::wstring_view text) {
    std::vector<Word> words = SplitWords(text);
    for (std::size_t next = 1; next < words.size(); ++next)
        if (IsNumber(words[next]) && IsWing(words[next - 1]))
            words.erase(words.begin() + --next);
    return words;
}

/// "14а" is not house 14. But in "14 г Ольховец" the letter belongs to what follows.
bool GoesOnWithLetter(std::span<const Word> rest) {
    return !rest.empty() && rest[0].size() == 1 && !IsNumber(rest[0]) && (rest.size() == 1 || IsNumber(rest[1]));
}

constexpr std::wstring_view kSeparators = L" ,\u00A0";

std::wstring_view WithoutSeparatorsAtEnd(std::wstring_view text) {
    return text.substr(0, text.find_last_not_of(kSeparators) + 1);
}

std::wstring_view LastWord(std::wstring_view text) {
    return text.substr(text.find_last_of(kSeparators) + 1);
}

/// "2-я" belongs to the street's name.
bool BelongsToHouse(std::wstring_view text) {
    const std::vector<Word> words = SplitWords(text);
    if (words.size() == 2 && IsNumber(words[0]) && IsOrdinalEnding(words[1]))
        return false;
    return std::ranges::all_of(
        words, [](const Word& word) { return word.size() == 1 || IsNumber(word) || IsWing(word) || word == u"дом"; });
}

} // namespace

int RateHouseNumber(std::wstring_view text, std::wstring_view building) {
    const std::vector<Word> words = SplitNumber(text);
    const std::vector<Word> number = SplitNumber(building);
    const auto found = std::ranges::search(words, number);
    if (found.empty() || GoesOnWithLetter({found.end(), words.end()}))
        return 0;
    return FindNoCase(text, building) == -1 ? 1 : 2;
}

std::wstring_view WithoutHouseNumber(std::wstring_view text) {
    bool hasNumber = false;
    text = WithoutSeparatorsAtEnd(text);
    while (!text.empty() && BelongsToHouse(LastWord(text))) {
        hasNumber = hasNumber || std::ranges::any_of(LastWord(text), IsDigit);
        text = WithoutSeparatorsAtEnd(text.substr(0, text.size() - LastWord(text).size()));
    }
    return hasNumber ? text : std::wstring_view();
}

bool HasNumberBeyond(std::wstring_view text, std::wstring_view name) {
    const std::vector<Word> known = SplitWords(name);
    return std::ranges::any_of(SplitWords(text), [&](const Word& word) {
        return IsNumber(word) && std::ranges::find(known, word) == known.end();
    });
}
