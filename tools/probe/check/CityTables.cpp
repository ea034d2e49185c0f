#include "tools/probe/check/CityTables.h"

#include "data/storage/field_reader.h"
#include "data/storage/srv_idx_impl.h"

#include <algorithm>

namespace Probe {
namespace {

using namespace VeskData;

template <class Reader>
void Read(const table_base& table, std::string_view column, CityTables::Numbers& numbers) {
    Reader values(table, column);
    for (std::uint32_t row = kFirstRow; values.seek(row); ++row)
        numbers.push_back(static_cast<std::uint32_t>(values.value()));
}

void Read(const table_base& table, const column_schema& column, CityTables::Numbers& numbers) {
    if (column.type == value_type::flag)
        Read<flag_reader>(table, column.name, numbers);
    else if (column.type == value_type::integer)
        Read<integer_reader>(table, column.name, numbers);
    else
        Read<number_reader>(table, column.name, numbers);
}

} // namespace

const table_base* CityTables::Opened(std::string_view table) {
    const auto known = m_opened.find(table);
    if (known != m_opened.end() || !m_tables.is_available(table))
        return known == m_opened.end() ? nullptr : known->second.get();
    return m_opened.emplace(table, m_tables.open<table_base>(table)).first->second.get();
}

std::uint32_t CityTables::RowCount(std::string_view table) try {
    const table_base* opened = Opened(table);
    return opened ? opened->table_row_count() : 0;
} catch (const std::exception&) {
    return 0;
}

const CityTables::Numbers& CityTables::Column(std::string_view table, std::string_view column) {
    const auto [known, isNew] = m_columns.try_emplace({std::string(table), std::string(column)});
    Numbers& numbers = known->second;
    if (!isNew)
        return numbers;
    numbers.push_back(0);
    try {
        const table_schema& schema = *find_table_schema(table);
        if (const table_base* opened = Opened(table))
            Read(*opened, schema.columns[schema.place_of(column)], numbers);
    } catch (const std::runtime_error&) {
        numbers.resize(1);
    }
    return numbers;
}

const CityTables::Links& CityTables::Index(std::string_view index) {
    const auto [known, isNew] = m_indexes.try_emplace(std::string(index));
    Links& links = known->second;
    if (!isNew || !m_tables.is_available(index))
        return links;
    try {
        const auto stored = m_tables.open<srv_idx_impl>(index);
        srv_idx_impl::cursor entry = stored->make_cursor();
        for (bool found = entry.seek_at_least(0); found; found = entry.seek_at_least(entry.key() + 1)) {
            links.emplace_back(entry.key(), entry.value);
            while (entry.next())
                links.emplace_back(entry.key(), entry.value);
        }
    } catch (const std::runtime_error&) {
        links.clear();
    }
    SortLinks(links);
    return links;
}

void CityTables::ForEachText(std::string_view table, std::string_view column,
                             const std::function<void(std::uint32_t, const std::wstring&)>& visit) {
    const table_base* opened = Opened(table);
    if (!opened)
        return;
    text_reader texts(*opened, column);
    for (std::uint32_t row = kFirstRow; texts.seek(row); ++row)
        visit(row, texts.value());
}

void SortLinks(CityTables::Links& links) {
    std::ranges::sort(links);
    const auto repeated = std::ranges::unique(links);
    links.erase(repeated.begin(), repeated.end());
}

} // namespace Probe
