#include "data/storage/read_cell.h"

#include "data/storage/field_reader.h"

namespace VeskData {

cell_value read_cell(const table_base& table, const column_schema& column, std::uint32_t row) {
    switch (column.type) {
    case value_type::number: return std::int64_t{number_reader(table, column.name).at(row)};
    case value_type::integer: return std::int64_t{integer_reader(table, column.name).at(row)};
    case value_type::flag: return std::int64_t{flag_reader(table, column.name).at(row)};
    case value_type::text: return text_reader(table, column.name).at(row);
    case value_type::bytes: return bytes_reader(table, column.name).at(row);
    }
    return {};
}

} // namespace VeskData
