#pragma once

#include "search/dictionary/Words.h"
#include "search/structural/Respelling.h"

#include <cstddef>
#include <set>
#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// A text with more words that must match finds nothing; stop words beyond their limit are ignored.
inline constexpr std::size_t kMaxQueryWords = 32;
inline constexpr std::size_t kMaxStopWords = 15;

struct TypedWord {
    Dictionary::Word text;
    bool isStopWord = false; ///< A row is found without it.
    bool isPrefix = false;   ///< It may be the beginning of a longer word.
    bool isBehind = false;   ///< It stands right behind the one typed before it, in the same name.

    bool operator==(const TypedWord&) const = default;
};

/// One way to understand a typed text. At least one of its words is no stop word.
struct Reading {
    std::vector<TypedWord> words;
    bool isUnfinished = false;   ///< Nothing follows the last word.
    bool onlyWholeNames = false; ///< No word of a row's name may be left over.
    bool onlyWholeWords = false; ///< No word is a beginning: "горный" asks for no "горящие туры".
    bool isWithinText = false;   ///< The text says more.
    std::string_view onlyIn;     ///< The key of the one table that is asked; empty for all.

    bool operator==(const Reading&) const = default;
};

/// What places are, rather than what they are called; "к" is the block in "25 к1".
inline constexpr std::u16string_view kPlaceWords[] = {u"улица",   u"проспект", u"бульвар", u"шоссе", u"набережная",
                                                      u"площадь", u"район",    u"город",   u"метро", u"микрорайон",
                                                      u"к",       u"переулок", u"проезд",  u"тупик"};
/// The last of them, which people don't leave out: "Заречный" is the district rather than the переулок.
inline constexpr std::size_t kByways = 3;
/// A name with it has further words that nobody types, none of them longer: "им. В.И. Ленина".
inline constexpr std::u16string_view kHonour = u"им";

/// A stop word that names spell in another way, or that tells a kind of place.
struct Spelling {
    std::u16string_view typed;
    std::u16string_view inNames;
    bool namesPlace;
};

/// Also for its beginning, from two letters on. Null for any other word.
const Spelling* FindSpelling(std::u16string_view word);

/// The text as typed, and in other words (Wording.h) if it has any. Each table takes the first that finds anything.
using Wordings = std::vector<Reading>;

/// The strict readings, then the more lenient ones that differ from them. Empty when the text can find nothing.
std::vector<Wordings> ReadingsOf(std::wstring_view text, const std::set<Dictionary::Word>& stopWords,
                                 Dictionary::Stemmer& stemmer);

/// The same with other blanks.
std::vector<Wordings> RespacedReadingsOf(std::wstring_view text, const std::set<Dictionary::Word>& stopWords,
                                         const Vocabulary& isKnown, Dictionary::Stemmer& stemmer);

/// For a text that finds nothing so: its words as names may spell them (Respelling.h).
Wordings RespelledReadingsOf(std::wstring_view text, const std::set<Dictionary::Word>& stopWords,
                             const Vocabulary& isKnown, Dictionary::Stemmer& stemmer);

/// "лени 25": any word but a number may be cut short.
Reading WithShortWords(Reading reading);

/// Then it asks for an address.
bool HasNumber(const Reading& reading);

/// Some of a text's words, from one to before another.
struct Part {
    bool Overlaps(const Part& other) const { return begin < other.end && other.begin < end; }

    Reading reading;
    std::size_t begin, end;
};

/// The longest parts of the text first, and of these the last: "женская обувь" is "обувь" at least. Names may say more
/// than a part that isn't a whole one, as "Юридические услуги" does for "юридическая консультация".
std::vector<Part> PartsOf(const Reading& reading, bool asWholeNames);

} // namespace UniSearch::Structural::Impl
