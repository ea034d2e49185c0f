#include "search/address/WrittenNames.h"

#include "core/text/Characters.h"
#include "search/address/AddressWords.h"

#include <algorithm>

namespace UniSearch::Address {
namespace {

using Dictionary::DictionaryTable;
using Dictionary::SplitWords;
using Dictionary::WordList;
using Dictionary::Binary::Posting;
using Places = std::vector<std::uint32_t>;

bool IsNamed(const DictionaryTable& table, const WordList& words, std::uint32_t place, const std::vector<Word>& name) {
    const std::span<const std::uint32_t> text = table.Text(place);
    const auto end = std::ranges::find(text, Dictionary::Binary::kNextName);
    return std::equal(text.begin(), end, name.begin(), name.end(),
                      [&](std::uint32_t word, const Word& typed) { return words.TextOf(word) == typed; });
}

/// Whether the words before the street's name are its town, or none.
bool IsTownOf(const Structural::Impl::LinkedTable& houses, std::uint32_t street, std::vector<Word> before) {
    if (!before.empty() && IsPostalCode(before.front()))
        before.erase(before.begin());
    if (before.empty())
        return true;
    const std::uint32_t town = houses.At(1).Entry(street).parentPlace;
    return houses.levels.size() > 2 && town < houses.At(2).RowCount() &&
           IsNamed(houses.At(2), houses.unit->GetWords(), town, before);
}

/// Behind a comma anything may be a house, and behind a blank what says so.
bool BeginsHouse(std::wstring_view text, std::size_t begin) {
    if (text[begin - 1] != L' ')
        return text[begin - 1] == L',';
    if (IsDigit(text[begin]))
        return true;
    const std::vector<Word> sign = SplitWords(text.substr(begin, text.find_first_of(L" .", begin) - begin));
    return sign.size() == 1 && IsHouseSign(sign.front());
}

} // namespace

std::vector<std::wstring> TitlesOf(std::wstring_view text) {
    text = Trimmed(text);
    std::vector<std::wstring> titles{std::wstring(text)};
    constexpr std::size_t kMostTitles = 10;
    for (std::size_t index = 1; index < text.size() && titles.size() < kMostTitles; ++index)
        if (IsSpace(text[index - 1]) && (text[index] == L'/' || text[index] == L'\x2014'))
            titles.emplace_back(Trimmed(text.substr(0, index)));
    if (const std::size_t bracket = text.rfind(L" ("); bracket != text.npos && text.ends_with(L')')) {
        titles.emplace_back(text.substr(bracket + 2)).back() = L',';
        titles.back().append(L" ").append(text.substr(0, bracket));
    }
    return titles;
}

Places FindNamed(const DictionaryTable& table, const WordList& words, const std::vector<Word>& name) {
    std::optional<std::span<const Posting>> rarest;
    for (const Word& word : name) {
        const auto terms = table.Terms(words.Find(word));
        if (terms.empty())
            return {};
        const auto postings = table.Postings(terms.front());
        if (!rarest || postings.size() < rarest->size())
            rarest = postings;
    }
    Places places;
    if (rarest)
        for (const Posting posting : std::ranges::equal_range(*rarest, std::ssize(name), {}, &Posting::NameWords))
            if (posting.Place() < table.RowCount() && IsNamed(table, words, posting.Place(), name))
                places.push_back(posting.Place());
    return places;
}

Places FindWrittenStreets(const Structural::Impl::LinkedTable& houses, std::wstring_view text) {
    Places streets;
    for (std::size_t begin = 0; begin <= text.size(); begin = std::min(text.find(L',', begin), text.size()) + 1)
        for (const std::uint32_t street :
             FindNamed(houses.At(1), houses.unit->GetWords(), SplitWords(text.substr(begin))))
            if (IsTownOf(houses, street, SplitWords(text.substr(0, begin))))
                streets.push_back(street);
    return streets;
}

std::vector<WrittenHouse> FindWrittenHouses(const Structural::Impl::LinkedTable& houses, std::wstring_view text) {
    std::vector<WrittenHouse> found;
    for (std::size_t begin = 1; begin < text.size(); ++begin) {
        const HouseNumber number(BeginsHouse(text, begin) ? text.substr(begin) : std::wstring_view());
        if (number.parts.empty())
            continue;
        for (const std::uint32_t street : FindWrittenStreets(houses, text.substr(0, begin - 1)))
            for (const FoundHouse& house : HouseFinder(houses).FindInStreet(street, number, false))
                if (house.likeness >= HouseLikeness::SameWords)
                    found.push_back({house, street});
    }
    return found;
}

} // namespace UniSearch::Address
