#pragma once

#include "search/structural/SearchHit.h"

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace UniSearch {

namespace Dictionary::Binary::Impl {
class DictionaryUnit;
}

using StopWordSet = std::set<std::wstring>;
using TableSet = std::set<const Dictionary::DictionaryTable*>;

struct SearchQueryOptions {
    int tableLimit = 0;     ///< Only this many of each table's best hits; 0 for all.
    bool wordForms = false; ///< Whether words of equal stem match.
    bool lenient = true;    ///< Whether a text that finds nothing is read again as made of shortened words.
    bool isTyped = false;   ///< Whether the text may go on, so that an address stays on offer whatever follows it.
};

/// Searches a fixed set of tables. Belongs to one thread at a time.
class ISearchWorker {
public:
    virtual ~ISearchWorker() = default;

    /// One hit for each row that answers the text (search/RANKING.md), in no particular order.
    virtual std::vector<SearchHit> Search(std::wstring_view text, const SearchQueryOptions& options) = 0;
};

/// How a city writes its addresses.
struct WrittenAddresses {
    /// By the row of the house.
    std::function<std::wstring(std::uint32_t row)> numberOf;
    /// The row of the street if the map lacks the house, or else 0.
    std::function<std::uint32_t(std::uint32_t row)> streetOfUnmapped;
    /// By the row of the street.
    std::function<std::wstring(std::uint32_t row)> streetOf;
};

class IMainSearch {
public:
    using Table = const Dictionary::DictionaryTable*;

    virtual ~IMainSearch() = default;

    virtual void AddTables(std::shared_ptr<const Dictionary::Binary::Impl::DictionaryUnit> unit) = 0;

    /// The table's rows are houses, whose parents are streets and towns: they are found by their addresses, and by the
    /// names among their aliases. Workers ask how these are written while they search.
    virtual void SetHouses(Table table, WrittenAddresses written) = 0;

    /// Names the table's default row: among equal hits, those that lie in it come first.
    virtual void SetTableValue(Table table, int row) = 0;
    virtual void RemoveTableValue(Table table) = 0;

    virtual void SetStopWords(StopWordSet words) = 0;

    /// The worker keeps the dictionary alive, and the settings as they are now.
    /// Throws std::invalid_argument unless all the tables are of units that were added.
    virtual std::shared_ptr<ISearchWorker> CreateSearchWorker(const TableSet& tables) const = 0;
};

} // namespace UniSearch
