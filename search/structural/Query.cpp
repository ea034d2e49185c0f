#include "search/structural/Query.h"

namespace UniSearch::Structural::Impl {
namespace {

using Dictionary::WordList;
using Dictionary::WordRange;

StopWordPattern MakeStopWordPattern(const TypedWord& typed, bool followsNumber, const WordList& words) {
    const WordRange meant = typed.isPrefix ? words.StartingWith(typed.text) : words.Find(typed.text);
    if (typed.text.size() == 1)
        return {.anywhere = typed.isPrefix && !followsNumber ? meant : WordRange(), .nextInName = meant};

    const Spelling* spelling = FindSpelling(typed.text);
    if (!spelling)
        return {.anywhere = meant};
    const WordRange inNames = words.Find(spelling->inNames);
    if (!spelling->namesPlace)
        return {.anywhere = meant, .nextInName = inNames};
    return {.anywhere = meant, .placeWord = inNames, .placeLetters = static_cast<int>(spelling->inNames.size())};
}

} // namespace

WordPattern::WordPattern(const TypedWord& typed, const WordList& words, Dictionary::Stemmer* stemmer)
    : m_words(&words), m_letters(static_cast<int>(typed.text.size())),
      m_isNameLike(m_letters > 1 && !Dictionary::IsNumber(typed.text)), m_whole(words.Find(typed.text)),
      m_longer(typed.isPrefix ? words.StartingWith(typed.text) : m_whole), m_candidates(m_longer) {
    if (!stemmer || Dictionary::IsNumber(typed.text))
        return;
    m_stemLength = stemmer->StemLength(typed.text);
    m_candidates = words.StartingWith(std::u16string_view(typed.text).substr(0, m_stemLength));
}

Query::Query(const Reading& reading, const WordList& dictionary, Dictionary::Stemmer* stemmer)
    : isUnfinished(reading.isUnfinished) {
    bool followsNumber = false;
    for (const TypedWord& typed : reading.words) {
        if (!typed.isStopWord) {
            letters += words.emplace_back(typed, dictionary, stemmer).Letters();
            endsWithNumber = Dictionary::IsNumber(typed.text);
        } else if (stopWords.size() < kMaxStopWords) {
            stopWords.emplace_back(MakeStopWordPattern(typed, followsNumber, dictionary)).wordsBefore = words.size();
        }
        followsNumber = Dictionary::IsNumber(typed.text);
    }
}

} // namespace UniSearch::Structural::Impl
