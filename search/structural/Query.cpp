#include "search/structural/Query.h"

#include "search/structural/Wording.h"

#include <algorithm>

namespace UniSearch::Structural::Impl {
namespace {

using Dictionary::WordList;
using Dictionary::WordRange;

WordRange Meant(const TypedWord& typed, const WordList& words) {
    return typed.isPrefix ? words.StartingWith(typed.text) : words.Find(typed.text);
}

StopWordPattern MakeStopWordPattern(const TypedWord& typed, bool followsNumber, const WordList& words) {
    const WordRange meant = Meant(typed, words);
    if (followsNumber && IsOrdinalEnding(typed.text))
        return {.nextAnywhere = words.Find(std::u16string_view(typed.text).substr(typed.text.size() - 1)),
                .isEnding = true};
    // "м. Горная" is a station, but "12 м" a house.
    const bool isMetro = typed.text == u"м" && !typed.isPrefix && !followsNumber;
    if (typed.text.size() == 1 && !isMetro)
        return {.anywhere = typed.isPrefix && !followsNumber ? meant : WordRange(), .nextInName = meant};

    const Spelling* spelling = FindSpelling(isMetro ? u"метро" : typed.text);
    if (!spelling)
        return {.anywhere = meant};
    const WordRange inNames = words.Find(spelling->inNames);
    if (!spelling->namesPlace)
        return {.anywhere = meant, .nextInName = inNames};
    return {.anywhere = meant, .placeWord = inNames, .place = spelling->inNames};
}

} // namespace

WordPattern::WordPattern(const TypedWord& typed, const WordList& words, Dictionary::Stemmer* stemmer)
    : m_words(&words), m_letters(static_cast<int>(typed.text.size())), m_isNumber(Dictionary::IsNumber(typed.text)),
      m_isBehind(typed.isBehind), m_whole(words.Find(typed.text)),
      m_longer(typed.isPrefix ? words.StartingWith(typed.text) : m_whole), m_candidates(m_longer) {
    if (!stemmer || m_isNumber)
        return;
    m_continued = words.StartingWith(typed.text);
    m_stemLength = stemmer->StemLength(typed.text);
    m_candidates = words.StartingWith(std::u16string_view(typed.text).substr(0, m_stemLength));
}

Query::Query(const Reading& reading, const WordList& dictionary, Dictionary::Stemmer* stemmer)
    : isUnfinished(reading.isUnfinished), onlyWholeNames(reading.onlyWholeNames) {
    constexpr std::size_t kSureLetters = 4;
    constexpr int kLossOfWhat = 2; // For a word that tells what is wanted: "улица" or "ООО".
    std::size_t typedLetters = 0;
    bool followsNumber = false;
    for (const TypedWord& typed : reading.words) {
        const bool isBeingTyped = isUnfinished && &typed == &reading.words.back();
        if (!typed.isStopWord) {
            letters += words.emplace_back(typed, dictionary, stemmer).Letters();
        } else if (stopWords.size() < kMaxStopWords) {
            StopWordPattern& stopWord = stopWords.emplace_back(MakeStopWordPattern(typed, followsNumber, dictionary));
            stopWord.wordsBefore = words.size();
            const bool tellsWhat = !stopWord.place.empty() || IsLegalForm(typed.text) || IsWordForFirm(typed.text);
            stopWord.lossIfMissed = tellsWhat ? kLossOfWhat : isBeingTyped && !stopWord.isEnding;
        }
        followsNumber = Dictionary::IsNumber(typed.text);
        typedWords.push_back(isUnfinished ? Meant(typed, dictionary) : dictionary.Find(typed.text));
        typedLetters += typed.text.size();
    }
    isRubricLikely = typedLetters >= kSureLetters;
}

bool Query::Begins(std::span<const std::uint32_t> name) const {
    return typedWords.size() <= name.size() &&
           std::ranges::equal(typedWords, name.first(typedWords.size()), &WordRange::Contains);
}

} // namespace UniSearch::Structural::Impl
