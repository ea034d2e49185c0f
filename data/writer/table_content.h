#pragma once

#include "data/format/cell_value.h"
#include "data/format/schema.h"

#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace VeskData {

/// A column's name with a value for it: any integer, enumeration or bool, a wide text, or bytes.
struct named_cell {
    template <class Number>
    requires std::is_integral_v<Number> || std::is_enum_v<Number> named_cell(std::string_view column, Number number)
        : column(column), value(static_cast<std::int64_t>(number)) {}
    named_cell(std::string_view column, std::wstring_view text) : column(column), value(std::wstring(text)) {}
    named_cell(std::string_view column, byte_string bytes) : column(column), value(std::move(bytes)) {}

    std::string_view column;
    cell_value value;
};

/// The values of one column, in memory. A row that was never set holds 0, false or nothing.
class column_content {
public:
    explicit column_content(const column_schema& schema) : m_schema(schema), m_is_stored(!schema.is_optional) {}

    const column_schema& schema() const { return m_schema; }

    /// Whether the column goes into the file: an optional one does once a row has been given a value for it.
    bool is_stored() const { return m_is_stored; }
    void set_stored(bool stored) { m_is_stored = stored; }

    /// Throws std::logic_error for a value that the column's type cannot hold.
    void set(std::uint32_t row, const cell_value& value);
    cell_value at(std::uint32_t row) const;

private:
    column_schema m_schema;
    bool m_is_stored;
    std::vector<std::uint32_t> m_cells; ///< By row: the number itself, or a place in m_pool counted from 1.
    std::vector<cell_value> m_pool;     ///< The texts or bytes that are not empty.
};

/// The rows of one table, in memory. Naming a column or row that the table lacks throws std::logic_error.
///     const std::uint32_t row = streets.add_row({{"name", L"Ленина"}, {"city", 1}, {"is_map", true}});
class table_content {
public:
    explicit table_content(const table_schema& schema);

    /// Returns the new row's number. Rows must come in the order of the table's indexed column, if it has one.
    std::uint32_t add_row(std::initializer_list<named_cell> cells);
    void set(std::uint32_t row, const named_cell& cell);

    std::uint32_t row_count() const { return m_row_count; }
    std::int64_t number(std::uint32_t row, std::string_view column) const;
    std::wstring text(std::uint32_t row, std::string_view column) const;

    /// In the order of the schema, also those that are not stored.
    const std::vector<column_content>& columns() const { return m_columns; }
    column_content& column(std::string_view name) { return m_columns[m_schema->place_of(name)]; }

private:
    void check_row(std::uint32_t row) const;

    const table_schema* m_schema;
    std::vector<column_content> m_columns;
    std::uint32_t m_row_count = 0;
};

/// The lists of one index, in memory.
class index_content {
public:
    explicit index_content(const index_schema& schema) : m_is_ascending(schema.is_ascending) {}

    /// Keys may come in any order. An ascending index keeps a key's values sorted and distinct, any other as given.
    void add(std::uint32_t key, std::uint32_t value);

    const std::map<std::uint32_t, std::vector<std::uint32_t>>& lists() const { return m_lists; }

private:
    bool m_is_ascending;
    std::map<std::uint32_t, std::vector<std::uint32_t>> m_lists;
};

/// The tables and indexes of one block of the file.
struct table_set_content {
    /// Each is made empty on its first mention, and from then on goes into the file. References stay valid.
    /// A name that data/format/schema.cpp does not list throws std::logic_error.
    table_content& table(std::string_view name);
    index_content& index(std::string_view name);

    bool empty() const { return tables.empty() && indexes.empty(); }

    std::map<std::string, table_content, std::less<>> tables;
    std::map<std::string, index_content, std::less<>> indexes;
};

} // namespace VeskData
