#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct sb_stemmer;

namespace UniSearch::Dictionary {

/// Letters or digits, in lower case and with "е" for "ё".
using Word = std::u16string;

/// Letters beyond this many do not count.
inline constexpr std::size_t kMaxWordLength = 255;

/// Cuts at everything but letters and digits, and between the two: "25к1" gives 25, к, 1.
/// The contractions of addresses are written out: "пр-т" gives проспект. "номер 5" gives 5, as "№5" does.
std::vector<Word> SplitWords(std::wstring_view text);

bool IsNumber(std::u16string_view word);

/// Strips the endings of Russian words. Belongs to one thread at a time.
class Stemmer {
public:
    Stemmer();

    /// A stem is always the beginning of its word.
    std::size_t StemLength(std::u16string_view word);

private:
    std::unique_ptr<sb_stemmer, void (*)(sb_stemmer*)> m_stemmer;
};

} // namespace UniSearch::Dictionary
