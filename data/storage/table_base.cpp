#include "data/storage/table_base.h"

#include "data/file/part_directory.h"
#include "data/storage/srv_data_file_gen.h"

#include <optional>
#include <stdexcept>
#include <string>

namespace VeskData {
namespace {

bool should_open(const column_schema& column, const part_directory& table_parts) {
    if (!column.is_optional)
        return true;
    return table_parts.find(column.name) && (column.only_with.empty() || table_parts.find(column.only_with));
}

std::unique_ptr<srv_fld_data_file_gen> open_column(const column_schema& column, const part_directory& table_parts) {
    const part_directory parts(table_parts.at(column.name));
    if (column.is_indexed)
        return std::make_unique<srv_ifld_data_file_gen>(parts, column);
    return std::make_unique<srv_fld_data_file_gen>(parts, column);
}

std::uint32_t fewest_rows(const std::vector<std::unique_ptr<srv_fld_data_file_gen>>& columns) {
    std::optional<std::uint32_t> fewest;
    for (const auto& column : columns)
        if (column && (!fewest || column->row_count() < *fewest))
            fewest = column->row_count();
    return fewest.value_or(0);
}

} // namespace

table_base::table_base(const table_part& part) : m_tables(part.tables), m_schema(find_table_schema(part.name)) {
    if (!m_schema)
        return;
    for (const column_schema& column : m_schema->columns)
        m_columns.push_back(should_open(column, part.parts) ? open_column(column, part.parts) : nullptr);
    m_row_count = fewest_rows(m_columns);
}

table_base::~table_base() = default;

bool table_base::has_column(std::string_view name) const {
    return m_columns[place_of(name)] != nullptr;
}

const srv_fld_data_file_gen* table_base::column(std::string_view name, value_type type) const {
    const std::size_t place = place_of(name);
    if (m_schema->columns[place].type != type)
        throw std::logic_error("column is read as another type: " + std::string(name));
    return m_columns[place].get();
}

std::size_t table_base::place_of(std::string_view column) const {
    if (!m_schema)
        throw std::logic_error("an index has no columns");
    return m_schema->place_of(column);
}

} // namespace VeskData
