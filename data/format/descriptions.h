#pragma once

#include "data/format/schema.h"

/// What the tables and indexes hold, for those who write a city. `probe schema` makes data/TABLES.md of it, and the
/// schemas, which are all that readers need, follow from it.
namespace VeskData {

struct column_description {
    column_schema schema;
    std::string_view map_layer; ///< The map layer whose objects the values are, if any; 0 then means none.
    std::string_view meaning;
    int width = 0, height = 0; ///< Of a picture that Vesk shows in its own size, about how many pixels fit there.
};

struct table_description {
    std::string_view name;
    std::string_view meaning;
    std::vector<std::string_view> needs; ///< As in table_schema.
    std::string_view owed_to;            ///< A table that needs this one too as soon as it has rows, if any.
    std::string_view without;            ///< What a reader of the city misses without it.
    std::vector<column_description> columns;
};

/// What the keys or the values of an index are: rows of a table, objects of a map layer, or what the text says.
struct index_end {
    std::string_view table, map_layer, meaning;
};

struct index_description {
    std::string_view name;
    std::vector<std::string_view> needs;
    index_end key, value;
    std::string_view source; ///< What it is made from.
    std::string_view without;
    bool is_ascending = false; ///< As in index_schema.
};

std::span<const table_description> table_descriptions();
std::span<const index_description> index_descriptions();

} // namespace VeskData
