#pragma once

#include "search/dictionary/Words.h"

#include <functional>
#include <string_view>
#include <vector>

namespace UniSearch::Structural::Impl {

/// Whether some name has the word or, with `isBeginning`, one that begins with it.
using Vocabulary = std::function<bool(std::u16string_view word, bool isBeginning)>;

inline constexpr std::string_view kFirms = "inf:org";
inline constexpr std::string_view kStops = "inf:ctr_station";

/// Words as the names may have them, where people write a name by ear.
struct Respelling {
    std::vector<Dictionary::Word> words;
    std::string_view onlyIn; ///< The key of the one table that may be meant; empty for all.
};

/// "д/с" means a kindergarten, and not any name with these letters.
std::vector<Dictionary::Word> WithoutInitials(std::vector<Dictionary::Word> typed);

/// For a text that finds nothing, the likeliest first: "вита сервис" as "ВитаСервис", "COCHA" with Russian letters,
/// and "ООО Верный жемчуг" without its legal form.
std::vector<Respelling> Respelled(const std::vector<Dictionary::Word>& typed, const Vocabulary& isKnown,
                                  Dictionary::Stemmer& stemmer);

/// "и" and legal forms say nothing about what is wanted.
bool SaysNothing(std::u16string_view word);

} // namespace UniSearch::Structural::Impl
