#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/read_cell.h"
#include "data/storage/srv_idx_impl.h"
#include "tools/probe/Verb.h"

#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

const table_set& TablesHolding(vesk_data_file& file, const std::string& name) {
    if (file.get_tables().is_available(name))
        return file.get_tables();
    if (file.has_quickdata() && file.get_quick_tables().is_available(name))
        return file.get_quick_tables();
    throw std::runtime_error("table " + name + " is not available");
}

void PrintColumns(const table_base& table, const table_schema& schema, std::uint32_t row, std::ostream& out) {
    if (row < kFirstRow || row > table.table_row_count())
        throw std::runtime_error("no row " + std::to_string(row));
    for (const column_schema& column : schema.columns)
        if (table.has_column(column.name))
            out << column.name << '\t' << cell_text(read_cell(table, column, row)) << '\n';
}

void PrintValues(const srv_idx_impl& index, std::uint32_t key, std::ostream& out) {
    const auto values = index.lookup(key);
    if (!values)
        throw std::runtime_error("no key " + std::to_string(key));
    for (const std::uint32_t value : *values)
        out << value << '\n';
}

/// Prints a line "column TAB value" for each column that the file has; for an index, the values of the key N.
void PrintRow(const Arguments& arguments, std::ostream& out) {
    const std::string& name = arguments.Word(0);
    const auto number = static_cast<std::uint32_t>(ParseNumber(arguments.Word(1)));
    const table_schema* schema = find_table_schema(name);
    if (!schema && !find_index_schema(name))
        throw std::invalid_argument("unknown table " + name);

    vesk_data_file file(Utf8ToWide(arguments.City()), false);
    const table_set& tables = TablesHolding(file, name);
    if (schema)
        PrintColumns(*tables.open<table_base>(name), *schema, number, out);
    else
        PrintValues(*tables.open<srv_idx_impl>(name), number, out);
}

const Verb kRow("row", "TABLE N", PrintRow);

} // namespace
} // namespace Probe
