#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

/// Other names and keywords by which the rows of a table are found.
namespace VeskData {

/// Gets the row that a text belongs to; returns whether to go on.
using alias_visitor = std::function<bool(std::uint32_t base_row, const wchar_t* text)>;

/// The aliases of the rows of one base table; those of a row are consecutive.
class srv_alias_table_impl : public table_base {
public:
    /// Walks the aliases of one base row: `find`, then `next`.
    class query : public qit_table_idxfilter {
    public:
        explicit query(const srv_alias_table_impl& table) : qit_table_idxfilter(table, table.m_link_column) {}

        bool find(std::uint32_t base_row) { return seek_key(base_row); }
        const wchar_t* alias() { return m_alias.value().c_str(); }

    private:
        text_field& m_alias = add_text("alias");
    };
    using i_query = query;

    class query_alias {
    public:
        explicit query_alias(const srv_alias_table_impl& table)
            : m_link(table, table.m_link_column), m_alias(table, "alias") {}

        /// 0 when the base row has no alias.
        std::uint32_t first_row_of(std::uint32_t base_row) { return m_link.first_row_of(base_row); }
        /// Null for a row that does not exist.
        const wchar_t* alias(std::uint32_t row) { return m_alias.at_or_null(row); }

    private:
        key_reader m_link;
        text_reader m_alias;
    };
    using i_query_alias = query_alias;

    explicit srv_alias_table_impl(const table_part& part);

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
    std::unique_ptr<i_query_alias> open_query_alias() const { return std::make_unique<query_alias>(*this); }

    /// Visits the aliases that contain the text, in row order, and returns the number of calls.
    std::uint32_t enumerate(const alias_visitor& visit, std::wstring_view text = {}) const;

private:
    std::string_view m_link_column;
};

using tbl_ctr_station_alias = stored_as<"ctr_station_alias", srv_alias_table_impl>;
using tbl_rub3_alias = stored_as<"rub3_alias", srv_alias_table_impl>;

/// Keywords of the level-3 rubrics.
class tbl_rub3_keyword : public stored_as<"rub3_keyword"> {
public:
    using stored_as::stored_as;

    /// Visits the keywords that contain the text, in row order, and returns the number of calls.
    std::uint32_t enumerate(const alias_visitor& visit, std::wstring_view text = {}) const;
};

} // namespace VeskData
