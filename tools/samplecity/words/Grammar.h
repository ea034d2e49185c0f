#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace SampleCity {

using WordList = std::vector<std::wstring_view>;

/// The items of a list written with ", " between them; they point into the text.
WordList Words(std::wstring_view text);

std::wstring Concat(std::initializer_list<std::wstring_view> pieces);
std::wstring Capitalised(std::wstring_view text);
/// Lower-case Latin letters and digits, as in a domain name.
std::wstring Transliterated(std::wstring_view text);

enum class Gender { Masculine, Feminine, Neuter };
enum class Case { Nominative, Accusative, Dative };

/// The form of an adjective, given in the masculine, that goes with an inanimate noun.
std::wstring Inflect(std::wstring_view adjective, Gender gender, Case grammaticalCase = Case::Nominative);

/// "2-я", and "2-ю", "2-й", "2-му" in other forms.
std::wstring Ordinal(unsigned number, Gender gender, Case grammaticalCase = Case::Nominative);

/// The gender that a noun's ending shows; nouns in a soft sign count as masculine.
Gender GenderOf(std::wstring_view noun);

/// Hands out each name once.
class NameBook {
public:
    bool Claim(const std::wstring& name) { return m_taken.insert(name).second; }

    /// Asks `invent(attempt)` until it gives a name that is still free.
    std::wstring Unique(auto&& invent) {
        for (unsigned attempt = 0;; ++attempt) {
            if (std::wstring name = invent(attempt); Claim(name))
                return name;
        }
    }

private:
    std::unordered_set<std::wstring> m_taken;
};

} // namespace SampleCity
