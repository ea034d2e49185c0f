#pragma once

#include "data/format/schema.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace VeskData {

class part_directory;
class srv_fld_data_file_gen;
class table_set;

/// What a table or an index is built from.
struct table_part {
    std::string_view name;
    const part_directory& parts;
    const table_set& tables;
};

/// Root of all tables and indexes. They never change, so all threads share them; queries hold the moving state.
class table_base {
public:
    /// Opens the columns that the schema lists for a table of that name, without reading any value.
    /// A missing required column raises "unavailable part requested: NAME". The set is locked meanwhile: a
    /// constructor must not ask it for another table.
    explicit table_base(const table_part& part);
    table_base(const table_base&) = delete;
    table_base& operator=(const table_base&) = delete;
    virtual ~table_base();

    const table_set& tables() const { return m_tables; }

    /// The rows that all columns have; they are numbered from 1.
    std::uint32_t table_row_count() const { return m_row_count; }

    /// Naming a column that the schema does not list, or lists with another type, throws std::logic_error.
    bool has_column(std::string_view name) const;
    /// Null for an optional column that the file lacks.
    const srv_fld_data_file_gen* column(std::string_view name, value_type type) const;

private:
    std::size_t place_of(std::string_view column) const;

    const table_set& m_tables;
    const table_schema* m_schema; ///< Null for an index.
    std::vector<std::unique_ptr<srv_fld_data_file_gen>> m_columns;
    std::uint32_t m_row_count = 0;
};

/// A string literal as a template argument.
template <std::size_t Size>
struct part_name_literal {
    constexpr part_name_literal(const char (&name)[Size]) { std::copy_n(name, Size, characters); }

    char characters[Size];
};

/// Binds a kind of table to the part that holds it. A class with nothing of its own is just
///     using idx_map_to_street = stored_as<"map_to_street", srv_idx_impl>;
/// Components, such as table_with_uid, are further bases that are made from the finished table.
template <part_name_literal Name, class Kind = table_base, class... Components>
class stored_as : public Kind, public Components... {
public:
    explicit stored_as(const table_part& part) : Kind(part), Components(static_cast<const Kind&>(*this))... {}

    static constexpr std::string_view part_name() { return Name.characters; }
};

} // namespace VeskData
