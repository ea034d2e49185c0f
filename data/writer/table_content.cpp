#include "data/writer/table_content.h"

#include <algorithm>
#include <stdexcept>

namespace VeskData {
namespace {

bool fits(const cell_value& value, value_type type) {
    const auto* number = std::get_if<std::int64_t>(&value);
    switch (type) {
    case value_type::number: return number && std::in_range<std::uint32_t>(*number);
    case value_type::integer: return number && std::in_range<std::int32_t>(*number);
    case value_type::flag: return number && (*number == 0 || *number == 1);
    case value_type::text: return std::holds_alternative<std::wstring>(value);
    case value_type::bytes: return std::holds_alternative<byte_string>(value);
    }
    return false;
}

cell_value empty_value(value_type type) {
    return type == value_type::text ? cell_value(std::wstring()) : cell_value(byte_string());
}

template <class Contents, class FindSchema>
auto& find_or_make(Contents& contents, std::string_view name, FindSchema find_schema) {
    if (const auto found = contents.find(name); found != contents.end())
        return found->second;
    const auto* schema = find_schema(name);
    if (!schema)
        throw std::logic_error("unknown table or index: " + std::string(name));
    return contents.try_emplace(std::string(name), *schema).first->second;
}

} // namespace

void column_content::set(std::uint32_t row, const cell_value& value) {
    if (!fits(value, m_schema.type))
        throw std::logic_error("wrong kind of value for column " + std::string(m_schema.name));
    m_is_stored = true;
    if (row >= m_cells.size())
        m_cells.resize(std::size_t{row} + 1);

    if (const auto* number = std::get_if<std::int64_t>(&value)) {
        m_cells[row] = static_cast<std::uint32_t>(*number);
    } else if (value == empty_value(m_schema.type)) {
        m_cells[row] = 0;
    } else {
        if (m_pool.empty() || m_pool.back() != value)
            m_pool.push_back(value);
        m_cells[row] = static_cast<std::uint32_t>(m_pool.size());
    }
}

cell_value column_content::at(std::uint32_t row) const {
    const std::uint32_t cell = row < m_cells.size() ? m_cells[row] : 0;
    switch (m_schema.type) {
    case value_type::number:
    case value_type::flag: return std::int64_t{cell};
    case value_type::integer: return std::int64_t{static_cast<std::int32_t>(cell)};
    default: return cell == 0 ? empty_value(m_schema.type) : m_pool[cell - 1];
    }
}

table_content::table_content(const table_schema& schema)
    : m_schema(&schema), m_columns(schema.columns.begin(), schema.columns.end()) {}

std::uint32_t table_content::add_row(std::initializer_list<named_cell> cells) {
    ++m_row_count;
    for (const named_cell& cell : cells)
        set(m_row_count, cell);
    return m_row_count;
}

void table_content::set(std::uint32_t row, const named_cell& cell) {
    check_row(row);
    column(cell.column).set(row, cell.value);
}

std::int64_t table_content::number(std::uint32_t row, std::string_view column) const {
    check_row(row);
    return std::get<std::int64_t>(m_columns[m_schema->place_of(column)].at(row));
}

std::wstring table_content::text(std::uint32_t row, std::string_view column) const {
    check_row(row);
    const cell_value value = m_columns[m_schema->place_of(column)].at(row);
    return std::get<std::wstring>(value);
}

void table_content::check_row(std::uint32_t row) const {
    if (row < kFirstRow || row > m_row_count)
        throw std::logic_error("table " + std::string(m_schema->name) + " has no row " + std::to_string(row));
}

void index_content::add(std::uint32_t key, std::uint32_t value) {
    std::vector<std::uint32_t>& values = m_lists[key];
    const auto place = m_is_ascending ? std::ranges::lower_bound(values, value) : values.end();
    if (place == values.end() || *place != value)
        values.insert(place, value);
}

table_content& table_set_content::table(std::string_view name) {
    return find_or_make(tables, name, find_table_schema);
}

index_content& table_set_content::index(std::string_view name) {
    return find_or_make(indexes, name, find_index_schema);
}

} // namespace VeskData
