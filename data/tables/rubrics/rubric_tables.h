#pragma once

#include "data/query/qit_table_idxfilter.h"
#include "data/tables/srv_dictionary_impl.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// The tree of rubrics. Organisations and branches are listed under its third level. The queries answer 0 or an empty
/// text for a row or a column that does not exist.
namespace VeskData {

class tbl_rub1 : public stored_as<"rub1", srv_dictionary_impl, table_with_uid> {
public:
    class query_rub1 : public row_query {
    public:
        using row_query::row_query;

        std::wstring name(std::uint32_t row) { return m_name.at(row); }
        /// A row of tbl_rub1_picture.
        std::uint32_t pict(std::uint32_t row) { return m_pict.at(row); }
        std::uint32_t priority(std::uint32_t row) { return m_priority.at(row); }

    private:
        text_reader m_name{table(), "name"};
        number_reader m_pict{table(), "pict"};
        number_reader m_priority{table(), "priority"};
    };
    using i_query_rub1 = query_rub1;

    using stored_as::stored_as;

    std::unique_ptr<i_query_rub1> open_query_rub1() const { return std::make_unique<query_rub1>(*this); }
    std::unique_ptr<name_scan> open_name_scan() const { return scan_names(); }
};

class tbl_rub1_picture : public stored_as<"rub1_picture"> {
public:
    class query_rub1_picture : public row_query {
    public:
        using row_query::row_query;

        /// Null for a row that does not exist.
        const byte_string* pict(std::uint32_t key) { return m_pict.seek(key) ? &m_pict.value() : nullptr; }

    private:
        bytes_reader m_pict{table(), "pict"};
    };
    using i_query = query_rub1_picture;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query_rub1_picture>(*this); }
};

/// Walks the rubrics under one parent: `seek_key`, then `next`.
class child_rubric_scan : public qit_table_idxfilter {
public:
    using qit_table_idxfilter::qit_table_idxfilter;

    const wchar_t* name() { return m_name.value().c_str(); }

private:
    text_field& m_name = add_text("name");
};

/// Walks the rubrics of one level and keeps an iterator over the level above, which must outlive it, on their parents.
class joined_rubric_scan : public srv_dictionary_impl::name_scan {
public:
    joined_rubric_scan(const table_base& table, std::string_view parent_column, qit_table_scan& parents)
        : name_scan(table, {}), m_parent(add_fk_scan(parent_column, parents)) {}

    bool has_parent() const { return m_parent.value() != 0; }

private:
    fk_field_scan& m_parent;
};

class tbl_rub2 : public stored_as<"rub2", srv_dictionary_impl, table_with_uid> {
public:
    using query_rub1 = key_reader;
    using i_query_rub1 = query_rub1;

    using stored_as::stored_as;

    std::unique_ptr<i_query_rub1> open_query_rub1() const { return std::make_unique<query_rub1>(*this, "rub1"); }
    std::unique_ptr<child_rubric_scan> list_by_rub1() const {
        return std::make_unique<child_rubric_scan>(*this, "rub1");
    }
    std::unique_ptr<joined_rubric_scan> open_name_scan_joined(qit_table_scan& rub1) const {
        return std::make_unique<joined_rubric_scan>(*this, "rub1", rub1);
    }
};

class tbl_rub3 : public stored_as<"rub3", srv_dictionary_impl, table_with_uid> {
public:
    using query_rub2 = key_reader;
    using i_query_rub2 = query_rub2;

    class query_rub3_id : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t id(std::uint32_t row) { return m_id.at(row); }

    private:
        number_reader m_id{table(), "id"};
    };
    using i_query_rub3_id = query_rub3_id;

    class query_popularity : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t popularity(std::uint32_t row) { return m_popularity.at(row); }

    private:
        number_reader m_popularity{table(), "popularity"};
    };
    using i_query_popularity = query_popularity;

    class query_priority : public row_query {
    public:
        using row_query::row_query;

        std::wstring name(std::uint32_t row) { return m_name.at(row); }
        std::uint32_t priority(std::uint32_t row) { return m_priority.at(row); }

    private:
        text_reader m_name{table(), "name"};
        number_reader m_priority{table(), "priority"};
    };
    using i_query_priority = query_priority;

    /// Why enumerate_tree reports a rubric.
    enum match_kind : std::uint32_t { match_unfiltered = 0, match_rub2_name = 2, match_rub3_name = 3, match_alias = 4 };

    /// All return whether to go on.
    using rub3_visitor = std::function<bool(std::uint32_t rub3, const wchar_t* name)>;
    using rub2_rub3_visitor =
        std::function<bool(std::uint32_t rub2, const wchar_t* rub2_name, std::uint32_t rub3, const wchar_t* rub3_name)>;
    using rubric_tree_visitor = std::function<bool(
        std::uint32_t rub1, const wchar_t* rub1_name, std::uint32_t rub2, const wchar_t* rub2_name, std::uint32_t rub3,
        const wchar_t* rub3_name, const std::vector<std::wstring>& matching_aliases, match_kind match)>;

    using stored_as::stored_as;

    std::unique_ptr<i_query_rub2> open_query_rub2() const { return std::make_unique<query_rub2>(*this, "rub2"); }
    std::unique_ptr<i_query_popularity> open_query_popularity() const {
        return std::make_unique<query_popularity>(*this);
    }
    /// Both are null when the file lacks their column.
    std::unique_ptr<i_query_rub3_id> open_query_rub3_id() const;
    std::unique_ptr<i_query_priority> open_query_priority() const;

    /// The map layer of the rubric's logos, or 0.
    std::uint32_t logo_layer(std::uint32_t row) const { return number_reader(*this, "logo_layer").at(row); }

    /// Each visits level-3 rubrics in row order and returns the number of calls.
    std::uint32_t for_each_in_rub2(const rub3_visitor& visit, std::uint32_t rub2) const;
    std::uint32_t for_each_in_rub1(const rub2_rub3_visitor& visit, std::uint32_t rub1) const;

    /// With a filter, only the rubrics that contain it in their name, their parent's name or, if wanted, an alias.
    /// In a file without aliases the keywords serve as such.
    std::uint32_t enumerate_tree(const rubric_tree_visitor& visit, std::wstring_view filter, bool use_aliases) const;
};

} // namespace VeskData
