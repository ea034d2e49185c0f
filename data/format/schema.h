#pragma once

#include <span>
#include <string_view>
#include <vector>

/// The columns of every table and the keys of every index, in one place for reader, writer and tools.
namespace VeskData {

enum class value_type {
    number,  ///< std::uint32_t
    integer, ///< std::int32_t
    flag,    ///< bool
    text,    ///< std::wstring
    bytes,   ///< byte_string
};

enum class value_layout {
    srv_field_separate_val_file, ///< One value for each row.
    srv_field_grouped_val_file,  ///< One value for each run of rows that share it.
};

struct column_schema {
    std::string_view name;
    value_type type = value_type::number;
    value_layout layout = value_layout::srv_field_separate_val_file;
    bool is_indexed = false; ///< Rows ascend by this column and can be found by its value.
    bool is_optional = false;
    std::string_view refers_to; ///< The table whose rows the values are, if any; 0 then means none.
    std::string_view only_with; ///< An optional column without which this one is ignored, if any.

    bool is_grouped() const { return layout == value_layout::srv_field_grouped_val_file; }
    bool is_scrambled() const { return type == value_type::text || type == value_type::bytes; }
};

struct table_schema {
    std::string_view name;
    std::vector<std::string_view> needs; ///< Tables and indexes without which this one is not available.
    std::vector<column_schema> columns;

    /// The column's place in `columns`; throws std::logic_error when the table has no such column.
    std::size_t place_of(std::string_view column) const;
};

struct index_schema {
    std::string_view name;
    std::vector<std::string_view> needs;
    std::string_view key_table;   ///< The table whose rows the keys are; empty for map objects and other numbers.
    std::string_view value_table; ///< The same for the values.
    bool is_ascending = false;    ///< The values of a key ascend, so that they can serve as a row filter.
};

std::span<const table_schema> table_schemas();
std::span<const index_schema> index_schemas();

/// Null for an unknown name.
const table_schema* find_table_schema(std::string_view name);
const index_schema* find_index_schema(std::string_view name);

} // namespace VeskData
