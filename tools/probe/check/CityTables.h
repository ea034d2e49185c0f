#pragma once

#include "data/storage/table_set.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Probe {

/// A city's numbers in memory, as the checks compare them. What the file lacks, or can't be read, is empty: the check
/// of the tables themselves tells of that.
class CityTables {
public:
    /// By row, with a 0 before the first.
    using Numbers = std::vector<std::uint32_t>;
    /// The keys of an index, each with one of its values; sorted, and none twice.
    using Links = std::vector<std::pair<std::uint32_t, std::uint32_t>>;

    explicit CityTables(const VeskData::table_set& tables) : m_tables(tables) {}

    const VeskData::table_set& Tables() const { return m_tables; }
    std::uint32_t RowCount(std::string_view table);

    /// Numbers, flags and, as they are stored, negative integers.
    const Numbers& Column(std::string_view table, std::string_view column);
    bool HasColumn(std::string_view table, std::string_view column) { return Column(table, column).size() > 1; }
    const Links& Index(std::string_view index);

    /// Passes the text of every row that can be read.
    void ForEachText(std::string_view table, std::string_view column,
                     const std::function<void(std::uint32_t row, const std::wstring& text)>& visit);

private:
    /// Stays open, since mapping its columns takes long. Null when it is missing.
    const VeskData::table_base* Opened(std::string_view table);

    const VeskData::table_set& m_tables;
    std::map<std::string, std::unique_ptr<VeskData::table_base>, std::less<>> m_opened;
    std::map<std::pair<std::string, std::string>, Numbers> m_columns;
    std::map<std::string, Links, std::less<>> m_indexes;
};

/// The number at that place, or 0 beyond the end.
inline std::uint32_t At(const CityTables::Numbers& numbers, std::uint32_t row) {
    return row < numbers.size() ? numbers[row] : 0;
}

void SortLinks(CityTables::Links& links);

} // namespace Probe
