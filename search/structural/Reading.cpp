#include "search/structural/Reading.h"

#include "core/text/Characters.h"

#include <algorithm>
#include <ranges>

namespace UniSearch::Structural::Impl {
namespace {

using StopWords = std::set<Dictionary::Word>;

constexpr Spelling kSpellings[] = {
    {u"корпус", u"к", false},   {u"улица", u"улица", true},           {u"улице", u"улица", true},
    {u"район", u"район", true}, {u"микрорайон", u"микрорайон", true}, {u"город", u"город", true},
    {u"метро", u"метро", true},
};

std::size_t CountRequired(const Reading& reading) {
    return std::ranges::count(reading.words, false, &TypedWord::isStopWord);
}

/// "ул к" is on its way to a street, and reads as "улица к".
void RequireAll(Reading& reading) {
    for (TypedWord& word : reading.words) {
        word.isStopWord = false;
        const Spelling* spelling = FindSpelling(word.text);
        if (spelling && spelling->namesPlace && &word != &reading.words.back())
            word.text = spelling->inNames;
    }
}

Reading Strict(std::wstring_view text, const StopWords& stopWords) {
    Reading reading{.isUnfinished = !text.empty() && IsLetterOrDigit(text.back())};
    for (Dictionary::Word& word : Dictionary::SplitWords(text)) {
        const bool isStopWord = stopWords.contains(word);
        reading.words.push_back({std::move(word), isStopWord});
    }
    if (reading.words.empty())
        return reading;
    if (CountRequired(reading) == 0)
        RequireAll(reading);
    std::ranges::find(reading.words | std::views::reverse, false, &TypedWord::isStopWord)->isPrefix = true;
    reading.words.back().isPrefix |= reading.isUnfinished;
    return reading;
}

/// "ленина 25 корп 1": the beginning of a stop word is one too.
Reading WithShortStopWords(Reading reading, const StopWords& stopWords) {
    for (TypedWord& word : reading.words) {
        const auto next = stopWords.lower_bound(word.text);
        word.isStopWord = next != stopWords.end() && next->starts_with(word.text);
    }
    return reading;
}

} // namespace

const Spelling* FindSpelling(std::u16string_view word) {
    for (const Spelling& spelling : kSpellings)
        if (word.size() > 1 && spelling.typed.starts_with(word))
            return &spelling;
    return nullptr;
}

Reading WithShortWords(Reading reading) {
    for (TypedWord& word : reading.words)
        word.isPrefix |= !word.isStopWord && !Dictionary::IsNumber(word.text);
    return reading;
}

std::vector<Reading> ReadingsOf(std::wstring_view text, const StopWords& stopWords) {
    const Reading strict = Strict(text, stopWords);
    if (strict.words.empty() || CountRequired(strict) > kMaxQueryWords)
        return {};
    std::vector<Reading> readings{strict};
    const auto add = [&](Reading reading) {
        if (reading != readings.back() && CountRequired(reading) != 0)
            readings.push_back(std::move(reading));
    };
    add(WithShortWords(strict));
    add(WithShortStopWords(readings.back(), stopWords));
    return readings;
}

} // namespace UniSearch::Structural::Impl
