#include "tools/probe/check/TableCheck.h"

#include "core/drawing/LoadImage.h"
#include "data/storage/field_reader.h"
#include "data/storage/read_cell.h"
#include "data/storage/srv_idx_impl.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

namespace Probe {
namespace {

using namespace VeskData;

/// A fault that its text explains; what else is thrown comes from the reader, which only knows that it can't go on.
struct Mistake : std::runtime_error {
    using runtime_error::runtime_error;
};

void Require(bool condition, std::string_view fault) {
    if (!condition)
        throw Mistake(std::string(fault));
}

std::string Explained(const std::exception& error) {
    const std::string text = error.what();
    return dynamic_cast<const Mistake*>(&error)
               ? text
               : "can't be read (" + text + "): TABLES.md tells its type, and FORMAT.md how that is stored";
}

[[noreturn]] void FailAt(const std::string& place, const std::exception& error) {
    throw Mistake(place + ": " + Explained(error));
}

void CheckColumnNames(const part_directory& columns, const table_schema& schema) {
    for (const auto& [name, part] : columns.entries())
        if (std::ranges::count(schema.columns, name, &column_schema::name) == 0)
            throw Mistake("TABLES.md has no column " + name + " in this table");
    for (const column_schema& column : schema.columns)
        if (!column.is_optional && !columns.find(column.name))
            throw Mistake("the column " + std::string(column.name) + " is missing");
}

void RequireNeeded(const table_set& tables, std::span<const std::string_view> needs) {
    for (const std::string_view needed : needs)
        if (!tables.is_available(needed))
            throw Mistake("it is ignored without " + std::string(needed) + ", which is missing");
}

/// Bytes behind the last value tell of values in another type or layout than the schema's.
void CheckEnd(const column_reader& last, const column_schema& schema) {
    const Tesvil::byte_span rest = last.remaining_data();
    data_cursor cursor(rest.data(), rest.data() + rest.size(), schema.is_scrambled() ? kScrambleByte : 0);
    if (schema.type == value_type::number)
        cursor.read_number();
    else
        cursor.take(schema.type == value_type::integer ? 4
                    : schema.type == value_type::flag  ? 1
                                                       : cursor.read_number());
    Require(cursor.position() == rest.data() + rest.size(),
            "bytes are left over: TABLES.md tells the type, and whether the column is grouped");
}

bool StartsWith(const byte_string& file, std::string_view start) {
    return Tesvil::as_text(file).starts_with(start);
}

void CheckFile(const byte_string& file, bool isHelp) {
    using namespace std::string_view_literals;
    if (file.empty())
        return;
    const bool isSound = isHelp ? StartsWith(file, "ITSF")
                                : StartsWith(file, "\x89PNG\r\n") || StartsWith(file, "\xFF\xD8\xFF") ||
                                      StartsWith(file, "BM") || StartsWith(file, "\0\0\1\0"sv);
    Require(isSound, isHelp ? "it is no compiled help file" : "it is no PNG, JPEG, BMP or icon file");
    Require(isHelp || LoadImageFromMemory(file), "the picture is damaged");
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
    Require(key > previous, "the rows are not sorted by it");
    Require(key_reader(table, schema.name).first_row_of(key) == row, "the row is not found by its value");
}

} // namespace

std::uint32_t TableCheck::CheckPart(const table_set& tables, std::string_view name) {
    const table_schema* table = find_table_schema(name);
    const index_schema* index = find_index_schema(name);
    Require(table || index, "TABLES.md has no table or index of this name");
    RequireNeeded(tables, table ? table->needs : index->needs);
    return table ? CheckTable(tables, *table) : CheckIndex(tables, *index);
}

std::uint32_t TableCheck::CheckTable(const table_set& tables, const table_schema& schema) {
    CheckColumnNames(part_directory(tables.parts().at(schema.name)), schema);
    const auto table = tables.open<table_base>(schema.name);
    for (const column_schema& column : schema.columns)
        if (table->has_column(column.name))
            CheckColumn(schema.name, *table, column);
    return table->table_row_count();
}

void TableCheck::CheckColumn(std::string_view name, const table_base& table, const column_schema& schema) {
    const srv_fld_data_file_gen& column = *table.column(schema.name, schema.type);
    std::uint32_t row = kFirstRow;
    try {
        Require(column.first_row() == kFirstRow, "rows count from 1");
        if (column.row_count() != table.table_row_count())
            throw Mistake("the column has " + std::to_string(column.row_count()) + " rows, but another has " +
                          std::to_string(table.table_row_count()));
        std::optional<std::uint32_t> previous;
        for (column_reader walker(&column); walker.seek(row); row = walker.group_end_row()) {
            CheckDirectories(column, walker);
            const cell_value value = read_cell(table, schema, row);
            if (walker.group_end_row() == column.end_row())
                CheckEnd(walker, schema);
            if (schema.type == value_type::bytes)
                CheckFile(std::get<byte_string>(value), schema.name == "data");
            if (schema.type != value_type::number)
                continue;
            const auto number = static_cast<std::uint32_t>(std::get<std::int64_t>(value));
            CheckReference(schema.refers_to, number);
            Require(number != 0 || !schema.is_indexed, "0 means none, and the row would never be found");
            if (schema.is_indexed)
                CheckKey(table, schema, row, number, std::exchange(previous, number));
        }
        Require(row == column.end_row(), "the row cannot be reached");
    } catch (const std::exception& error) {
        m_findings.Add(name,
                       "column " + std::string(schema.name) + ", row " + std::to_string(row) + ": " + Explained(error));
    }
}

std::uint32_t TableCheck::CheckIndex(const table_set& tables, const index_schema& schema) {
    const auto index = tables.open<srv_idx_impl>(schema.name);
    srv_idx_impl::cursor entries = index->make_cursor();
    std::uint32_t keys = 0;
    try {
        for (bool found = entries.seek_at_least(0); found; found = entries.seek_at_least(entries.key() + 1), ++keys) {
            Require(entries.key() != 0, "0 means none");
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
        throw Mistake(std::string(table) + " has no row " + std::to_string(row));
}

} // namespace Probe
