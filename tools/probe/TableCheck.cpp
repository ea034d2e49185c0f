#include "tools/probe/TableCheck.h"

#include "data/storage/field_reader.h"
#include "data/storage/read_cell.h"
#include "data/storage/srv_idx_impl.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

void Require(bool condition, const char* fault) {
    if (!condition)
        throw std::runtime_error(fault);
}

[[noreturn]] void FailAt(const std::string& place, const std::exception& error) {
    throw std::runtime_error(place + ": " + error.what());
}

void CheckColumnNames(const part_directory& columns, const table_schema& schema) {
    for (const auto& [name, part] : columns.entries())
        if (std::ranges::count(schema.columns, name, &column_schema::name) == 0)
            throw std::runtime_error("unknown column " + name);
}

/// A reader that comes through the directories must arrive where one does that has read all rows before.
void CheckDirectories(const srv_fld_data_file_gen& column, const column_reader& walker) {
    column_reader jumper(&column);
    Require(jumper.seek(walker.row()) && jumper.remaining_data().data() == walker.remaining_data().data(),
            "the directory leads elsewhere");
}

void CheckKey(const table_base& table, const column_schema& schema, std::uint32_t row, std::uint32_t key,
              std::optional<std::uint32_t> previous) {
    if (key == previous && !schema.is_grouped())
        return;
    Require(key > previous, "the values do not ascend");
    Require(key_reader(table, schema.name).first_row_of(key) == row, "the row is not found by its value");
}

} // namespace

std::uint32_t TableCheck::CheckPart(const table_set& tables, std::string_view name) {
    const table_schema* table = find_table_schema(name);
    const index_schema* index = find_index_schema(name);
    Require(table || index, "no table or index has this name");
    Require(tables.is_available(name), "a table that it needs is missing");
    return table ? CheckTable(tables, *table) : CheckIndex(tables, *index);
}

std::uint32_t TableCheck::CheckTable(const table_set& tables, const table_schema& schema) {
    CheckColumnNames(part_directory(tables.parts().at(schema.name)), schema);
    const auto table = tables.open<table_base>(schema.name);
    for (const column_schema& column : schema.columns)
        if (table->has_column(column.name))
            CheckColumn(*table, column);
    return table->table_row_count();
}

void TableCheck::CheckColumn(const table_base& table, const column_schema& schema) {
    const srv_fld_data_file_gen& column = *table.column(schema.name, schema.type);
    std::uint32_t row = kFirstRow;
    try {
        Require(column.first_row() == kFirstRow && column.row_count() == table.table_row_count(),
                "the columns differ in their rows");
        std::optional<std::uint32_t> previous;
        for (column_reader walker(&column); walker.seek(row); row = walker.group_end_row()) {
            CheckDirectories(column, walker);
            const cell_value value = read_cell(table, schema, row);
            if (schema.type != value_type::number)
                continue;
            const auto number = static_cast<std::uint32_t>(std::get<std::int64_t>(value));
            CheckReference(schema.refers_to, number);
            if (schema.is_indexed)
                CheckKey(table, schema, row, number, std::exchange(previous, number));
        }
        Require(row == column.end_row(), "the row cannot be reached");
    } catch (const std::exception& error) {
        FailAt("column " + std::string(schema.name) + ", row " + std::to_string(row), error);
    }
}

std::uint32_t TableCheck::CheckIndex(const table_set& tables, const index_schema& schema) {
    const auto index = tables.open<srv_idx_impl>(schema.name);
    srv_idx_impl::cursor entries = index->make_cursor();
    std::uint32_t keys = 0;
    try {
        for (bool found = entries.seek_at_least(0); found; found = entries.seek_at_least(entries.key() + 1), ++keys) {
            CheckReference(schema.key_table, entries.key());
            const auto values = index->lookup(entries.key());
            Require(values != nullptr, "the directory does not lead to it");
            Require(!schema.is_ascending || std::ranges::adjacent_find(*values, std::greater_equal()) == values->end(),
                    "the values do not ascend");
            for (const std::uint32_t value : *values)
                CheckReference(schema.value_table, value);
        }
    } catch (const std::exception& error) {
        FailAt("key " + std::to_string(entries.key()), error);
    }
    return keys;
}

void TableCheck::CheckReference(std::string_view table, std::uint32_t row) {
    if (table.empty() || row == 0)
        return;
    const auto [known, isNew] = m_rowCounts.try_emplace(table);
    if (isNew && m_referents.is_available(table))
        known->second = m_referents.open<table_base>(table)->table_row_count();
    if (row > known->second)
        throw std::runtime_error(std::string(table) + " has no row " + std::to_string(row));
}

} // namespace Probe
