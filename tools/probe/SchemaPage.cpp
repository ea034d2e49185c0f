#include "tools/probe/SchemaPage.h"

#include "data/format/descriptions.h"

#include <sstream>
#include <utility>

namespace Probe {
namespace {

using namespace VeskData;

constexpr std::string_view kTop = R"(# The tables and indexes of a city

`build/bin/probe schema` makes this page from `data/format/schema.cpp`: don't edit it here.
[PUBLISHING.md](PUBLISHING.md) tells which of them a city needs, and [FORMAT.md](FORMAT.md) how they are stored.

The second column is the type, then "grouped", "indexed" and "optional" where they hold. What refers to a row or an
object holds its number, or 0 for none. What is "not read" may be 0. An "own" number or code stands in no other row.

## Tables
)";

constexpr std::string_view kIndexes = R"(
## Indexes

| | keys | values | made from | without it |
|---|---|---|---|---|
)";

constexpr std::string_view kBottom = R"(
## Markup

Advertising texts start out bold. `\p` begins plain text, `\i` italic and `\u` underlined, which `/p`, `/i` and `/u` end.
`\n` is a line break, `\_` a blank that keeps words together, `\\` a backslash and `\/` a slash.

## Pictures

PNG, JPEG, BMP or ICO, as whole files.
)";

std::string_view NameOf(value_type type) {
    constexpr std::string_view kNames[] = {"number", "integer", "flag", "text", "bytes"};
    return kNames[static_cast<int>(type)];
}

std::string Code(std::string_view name) {
    return '`' + std::string(name) + '`';
}

/// What refers somewhere says so first.
std::string MeaningOf(std::string_view table, std::string_view layer, std::string_view meaning) {
    std::string text = !table.empty() ? "a row of " + Code(table) : !layer.empty() ? "an object of " + Code(layer) : "";
    if (!text.empty() && !meaning.empty())
        text += ": ";
    return text += meaning;
}

std::string MeaningOf(const index_end& end) {
    return MeaningOf(end.table, end.map_layer, end.meaning);
}

/// Of a picture; empty for anything else.
std::string SizeOf(const column_description& picture) {
    return picture.width == 0
               ? ""
               : "a [picture](#pictures), shown in its own size: about " + std::to_string(picture.width) + " × " +
                     std::to_string(picture.height) + " pixels" + (picture.meaning.empty() ? "" : "; ");
}

void Describe(const column_description& description, std::ostream& out) {
    const column_schema& column = description.schema;
    out << "| " << Code(column.name) << " | " << NameOf(column.type) << (column.is_grouped() ? ", grouped" : "")
        << (column.is_indexed ? ", indexed" : "") << (column.is_optional ? ", optional" : "") << " | "
        << SizeOf(description) << MeaningOf(column.refers_to, description.map_layer, description.meaning);
    if (!column.only_with.empty())
        out << "; ignored without " << Code(column.only_with);
    out << " |\n";
}

void Describe(const table_description& table, std::ostream& out) {
    out << "\n### " << table.name << "\n\n" << table.meaning;
    for (const char* separator = " Needs "; const std::string_view needed : table.needs)
        out << std::exchange(separator, " and ") << Code(needed);
    out << (table.needs.empty() ? "" : ".");
    if (!table.without.empty())
        out << " Without it " << table.without << '.';
    out << "\n\n| | | |\n|---|---|---|\n";
    for (const column_description& column : table.columns)
        Describe(column, out);
}

} // namespace

std::string DescribeSchema() {
    std::ostringstream out;
    out << kTop;
    for (const table_description& table : table_descriptions())
        Describe(table, out);
    out << kIndexes;
    for (const index_description& index : index_descriptions())
        out << "| " << Code(index.name) << " | " << MeaningOf(index.key) << " | " << MeaningOf(index.value)
            << (index.is_ascending ? ", ascending" : "") << " | " << index.source << " | " << index.without << " |\n";
    out << kBottom;
    return out.str();
}

} // namespace Probe
