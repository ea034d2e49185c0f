#include "search/structural/Reading.h"

#include "core/text/Characters.h"
#include "search/structural/Wording.h"

#include <algorithm>
#include <ranges>
#include <span>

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

/// What is said of firms and shops tells what is sought: "ООО Елагина" is no street. "хлебный магазин" is a trade, but
/// "магазин Верный" may be a firm that doesn't call itself a shop.
bool IsStopWord(std::span<const Dictionary::Word> words, std::size_t index, const StopWords& stopWords,
                std::string_view table) {
    const Dictionary::Word& word = words[index];
    const std::u16string_view previous = index == 0 ? std::u16string_view() : words[index - 1];
    if (IsLegalForm(word))
        return table == kFirms;
    if (NamesTrade(previous, word))
        return table == kRubrics;
    if ((index + 1 < words.size() && NamesTrade(words[index + 1], word)) || (index == 0 && IsWordForFirm(word)))
        return table == kRubrics || table == kFirms;
    return (Dictionary::IsNumber(previous) && IsOrdinalEnding(word)) || stopWords.contains(word);
}

Reading Strict(const Respelling& text, const StopWords& stopWords, bool isUnfinished) {
    Reading reading{.isUnfinished = isUnfinished, .onlyIn = text.onlyIn};
    for (std::size_t index = 0; index < text.words.size(); ++index)
        reading.words.push_back({text.words[index], IsStopWord(text.words, index, stopWords, text.onlyIn)});
    if (reading.words.empty())
        return reading;
    if (CountRequired(reading) == 0)
        RequireAll(reading);
    TypedWord& last = *std::ranges::find(reading.words | std::views::reverse, false, &TypedWord::isStopWord);
    // "12 микрорайон" is no "128 микрорайон".
    last.isPrefix = !Dictionary::IsNumber(last.text) || std::ranges::count(text.words, u"микрорайон") == 0;
    reading.words.back().isPrefix |= reading.isUnfinished;
    for (std::size_t index = 0; index < text.neighbours; ++index) {
        const Dictionary::Word& word = text.words[text.firstNeighbour + index];
        reading.words[text.firstNeighbour + index] = {
            .text = word, .isPrefix = word.size() > 1, .isBehind = index != 0};
    }
    return reading;
}

/// At least one word must tell a name: "ООО 7" is no firm.
bool TellsName(const Reading& reading) {
    return std::ranges::any_of(reading.words, [](const TypedWord& word) {
        return !word.isStopWord && word.text.size() > 1 && !Dictionary::IsNumber(word.text);
    });
}

/// What firms and rubrics are asked, where that is another question, comes before what all are asked.
void AddReadings(const Respelling& text, const StopWords& stopWords, bool isUnfinished, Wordings& wordings) {
    Reading reading = Strict(text, stopWords, isUnfinished);
    if (text.onlyIn.empty()) {
        for (const std::string_view table : {kFirms, kRubrics}) {
            Reading own = Strict({text.words, table, text.firstNeighbour, text.neighbours}, stopWords, isUnfinished);
            if ((text.neighbours != 0 || own.words != reading.words) && TellsName(own))
                wordings.push_back(std::move(own));
        }
    }
    if (text.neighbours == 0 || !text.onlyIn.empty())
        wordings.push_back(std::move(reading));
}

/// And in other words, if it has any.
void AddWordings(const Respelling& text, const StopWords& stopWords, bool isUnfinished, Dictionary::Stemmer& stemmer,
                 Wordings& wordings) {
    AddReadings(text, stopWords, isUnfinished, wordings);
    if (text.neighbours != 0)
        return;
    std::vector<Dictionary::Word> others = text.words;
    for (const bool withNumbers : {false, true})
        if (auto words = InOtherWords(text.words, stemmer, withNumbers); words != others) {
            others = std::move(words);
            AddReadings({others, text.onlyIn}, stopWords, isUnfinished, wordings);
        }
    if (const auto simpler = InSimplerForms(others, stemmer); simpler != others) {
        wordings.push_back(Strict({simpler, kRubrics}, stopWords, isUnfinished));
        wordings.back().onlyWholeWords = true;
        for (TypedWord& word : wordings.back().words)
            word.isPrefix = false;
    }
}

/// "ленина 25 корп 1": the beginning of a stop word is one too.
Reading WithShortStopWords(Reading reading, const StopWords& stopWords) {
    for (TypedWord& word : reading.words) {
        const auto next = stopWords.upper_bound(word.text);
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
        word.isPrefix |= !reading.onlyWholeWords && !word.isStopWord && !Dictionary::IsNumber(word.text);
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
                              .onlyWholeNames = asWholeNames,
                              .isWithinText = true},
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
    Wordings wordings;
    // "остановка платформа Северная" has two of these words.
    std::vector<Dictionary::Word> last = typed;
    for (auto ofStops = InWordsForStops(typed, stemmer); ofStops != last && typed.size() > 1;
         ofStops = InWordsForStops(last, stemmer)) {
        wordings.push_back(Strict({ofStops, kStops}, stopWords, isUnfinished));
        last = std::move(ofStops);
    }
    AddWordings({typed}, stopWords, isUnfinished, stemmer, wordings);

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

std::vector<Wordings> RespacedReadingsOf(std::wstring_view text, const StopWords& stopWords, const Vocabulary& isKnown,
                                         Dictionary::Stemmer& stemmer) {
    const bool isUnfinished = !text.empty() && IsLetterOrDigit(text.back());
    std::vector<Wordings> readings;
    for (const Respelling& respaced : Respaced(Dictionary::SplitWords(text), isKnown))
        AddWordings(respaced, stopWords, isUnfinished, stemmer, readings.emplace_back());
    return readings;
}

Wordings RespelledReadingsOf(std::wstring_view text, const StopWords& stopWords, const Vocabulary& isKnown,
                             Dictionary::Stemmer& stemmer) {
    const bool isUnfinished = !text.empty() && IsLetterOrDigit(text.back());
    Wordings wordings;
    for (const Respelling& respelled : Respelled(Dictionary::SplitWords(text), isKnown, stemmer)) {
        AddReadings(respelled, stopWords, isUnfinished, wordings);
        wordings.back().isWithinText = respelled.onlyIn == kFirms;
    }
    return wordings;
}

} // namespace UniSearch::Structural::Impl
