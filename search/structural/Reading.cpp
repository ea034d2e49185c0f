#include "search/structural/Reading.h"

#include "core/text/Characters.h"
#include "search/structural/Wording.h"

#include <algorithm>
#include <ranges>

namespace UniSearch::Structural::Impl {
namespace {

using StopWords = std::set<Dictionary::Word>;

constexpr Spelling kSpellings[] = {
    {u"корпус", u"к", false},   {u"улица", u"улица", true},           {u"улице", u"улица", true},
    {u"район", u"район", true}, {u"микрорайон", u"микрорайон", true}, {u"город", u"город", true},
    {u"метро", u"метро", true}, {u"станция", u"станция", true},
};

std::size_t CountRequired(const Reading& reading) {
    return std::ranges::count(reading.words, false, &TypedWord::isStopWord);
}

std::size_t CountLetters(const std::vector<TypedWord>& words) {
    std::size_t letters = 0;
    for (const TypedWord& word : words)
        letters += word.text.size();
    return letters;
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

Reading Strict(const std::vector<Dictionary::Word>& words, const StopWords& stopWords, bool isUnfinished) {
    Reading reading{.isUnfinished = isUnfinished};
    for (const Dictionary::Word& word : words) {
        const bool isEnding =
            !reading.words.empty() && Dictionary::IsNumber(reading.words.back().text) && IsOrdinalEnding(word);
        reading.words.push_back({word, isEnding || stopWords.contains(word)});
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
        word.isStopWord |= next != stopWords.end() && next->starts_with(word.text);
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
        word.isPrefix |= !reading.onlyRubrics && !word.isStopWord && !Dictionary::IsNumber(word.text);
    return reading;
}

bool HasNumber(const Reading& reading) {
    return std::ranges::any_of(reading.words, Dictionary::IsNumber, &TypedWord::text);
}

std::vector<Part> PartsOf(const Reading& reading, bool asWholeNames) {
    constexpr std::size_t kMostWords = 4;
    constexpr std::size_t kLeastShare = 3; // A third of the text.
    std::vector<TypedWord> words;
    for (const TypedWord& word : reading.words)
        if (!word.isStopWord)
            words.push_back({word.text});

    std::vector<Part> parts;
    for (std::size_t end = words.size(); end != 0; --end)
        for (std::size_t length = std::min({end, words.size() - 1, kMostWords}); length != 0; --length)
            parts.push_back({{.words{words.begin() + (end - length), words.begin() + end},
                              .isUnfinished = reading.isUnfinished,
                              .onlyWholeNames = asWholeNames},
                             end - length,
                             end});
    const auto lettersOf = [](const Part& part) { return CountLetters(part.reading.words); };
    std::erase_if(parts, [&](const Part& part) {
        return SaysNothing(part.reading.words.front().text) || SaysNothing(part.reading.words.back().text) ||
               (!asWholeNames && lettersOf(part) * kLeastShare < CountLetters(words));
    });
    std::ranges::stable_sort(parts, std::greater(), lettersOf);
    return parts;
}

std::vector<Wordings> ReadingsOf(std::wstring_view text, const StopWords& stopWords, Dictionary::Stemmer& stemmer) {
    const std::vector<Dictionary::Word> typed = WithoutInitials(Dictionary::SplitWords(text));
    const bool isUnfinished = !text.empty() && IsLetterOrDigit(text.back());
    Wordings wordings{Strict(typed, stopWords, isUnfinished)};
    const auto others = InOtherWords(typed, stemmer);
    if (others != typed)
        wordings.push_back(Strict(others, stopWords, isUnfinished));
    if (const auto simpler = InSimplerForms(others, stemmer); simpler != others) {
        wordings.push_back(Strict(simpler, stopWords, isUnfinished));
        wordings.back().onlyRubrics = true;
        for (TypedWord& word : wordings.back().words)
            word.isPrefix = false;
    }

    std::vector<Wordings> readings;
    const auto add = [&] {
        std::erase_if(wordings, [](const Reading& reading) {
            const std::size_t count = CountRequired(reading);
            return count == 0 || count > kMaxQueryWords;
        });
        if (!wordings.empty() && (readings.empty() || wordings != readings.back()))
            readings.push_back(wordings);
    };
    add();
    std::ranges::transform(wordings, wordings.begin(), WithShortWords);
    add();
    for (Reading& reading : wordings)
        reading = WithShortStopWords(std::move(reading), stopWords);
    add();
    return readings;
}

Wordings RespelledReadingsOf(std::wstring_view text, const StopWords& stopWords, const Vocabulary& isKnown,
                             Dictionary::Stemmer& stemmer) {
    const bool isUnfinished = !text.empty() && IsLetterOrDigit(text.back());
    Wordings wordings;
    for (const Respelling& respelling : Respelled(Dictionary::SplitWords(text), isKnown, stemmer)) {
        wordings.push_back(Strict(respelling.words, stopWords, isUnfinished));
        wordings.back().onlyIn = respelling.onlyIn;
    }
    return wordings;
}

} // namespace UniSearch::Structural::Impl
