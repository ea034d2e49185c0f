#include "data/tables/rubrics/rubric_tables.h"

#include "core/text/RussianCase.h"
#include "data/storage/table_set.h"
#include "data/tables/alias_tables.h"

#include <map>
#include <optional>

namespace VeskData {
namespace {

using texts_by_rubric = std::map<std::uint32_t, std::vector<std::wstring>>;

texts_by_rubric find_aliases(const table_set& tables, std::wstring_view filter) {
    texts_by_rubric found;
    const auto rub3_filter_by_index = [&found](std::uint32_t rub3, const wchar_t* text) {
        found[rub3].emplace_back(text);
        return true;
    };
    if (const auto* aliases = tables.get<tbl_rub3_alias>())
        aliases->enumerate(rub3_filter_by_index, filter);
    else if (const auto* keywords = tables.get<tbl_rub3_keyword>())
        keywords->enumerate(rub3_filter_by_index, filter);
    return found;
}

/// The three levels, joined: moving the lowest takes the others to its parents.
struct rubric_path {
    rubric_path(const tbl_rub1& rub1, const tbl_rub2& rub2, const tbl_rub3& rub3)
        : level1(rub1.open_name_scan()), level2(rub2.open_name_scan_joined(*level1)), level3(rub3, "rub2", *level2) {}

    bool has_parents() const { return level3.has_parent() && level2->has_parent(); }

    std::optional<tbl_rub3::match_kind> match(std::wstring_view filter, bool has_matching_alias) {
        if (filter.empty())
            return tbl_rub3::match_unfiltered;
        if (FindNoCase(level3.name(), filter) >= 0)
            return tbl_rub3::match_rub3_name;
        if (has_matching_alias)
            return tbl_rub3::match_alias;
        if (FindNoCase(level2->name(), filter) >= 0)
            return tbl_rub3::match_rub2_name;
        return std::nullopt;
    }

    std::unique_ptr<srv_dictionary_impl::name_scan> level1;
    std::unique_ptr<joined_rubric_scan> level2;
    joined_rubric_scan level3;
};

} // namespace

std::unique_ptr<tbl_rub3::i_query_rub3_id> tbl_rub3::open_query_rub3_id() const {
    return has_column("id") ? std::make_unique<query_rub3_id>(*this) : nullptr;
}

std::unique_ptr<tbl_rub3::i_query_priority> tbl_rub3::open_query_priority() const {
    return has_column("priority") ? std::make_unique<query_priority>(*this) : nullptr;
}

std::uint32_t tbl_rub3::for_each_in_rub2(const rub3_visitor& visit, std::uint32_t rub2) const {
    child_rubric_scan leaves(*this, "rub2");
    return leaves.visit_key(rub2, [&] { return visit(leaves.row(), leaves.name()); });
}

std::uint32_t tbl_rub3::for_each_in_rub1(const rub2_rub3_visitor& visit, std::uint32_t rub1) const {
    const auto* rub2 = tables().get<tbl_rub2>();
    if (!rub2)
        return 0;
    const auto groups = rub2->list_by_rub1();
    std::uint32_t calls = 0;
    bool goes_on = true;
    const auto visit_leaf = [&](std::uint32_t rub3, const wchar_t* name) {
        return goes_on = visit(groups->row(), groups->name(), rub3, name);
    };
    for (bool found = groups->seek_key(rub1); found && goes_on; found = groups->next())
        calls += for_each_in_rub2(visit_leaf, groups->row());
    return calls;
}

std::uint32_t tbl_rub3::enumerate_tree(const rubric_tree_visitor& visit, std::wstring_view filter,
                                       bool use_aliases) const {
    const auto* rub1 = tables().get<tbl_rub1>();
    const auto* rub2 = tables().get<tbl_rub2>();
    if (!rub1 || !rub2)
        return 0;
    rubric_path path(*rub1, *rub2, *this);
    texts_by_rubric aliases = use_aliases ? find_aliases(tables(), filter) : texts_by_rubric();

    std::uint32_t calls = 0;
    path.level3.visit_rows([&] {
        const std::vector<std::wstring>& texts = aliases[path.level3.row()];
        const auto match = path.has_parents() ? path.match(filter, !texts.empty()) : std::nullopt;
        if (!match)
            return true;
        ++calls;
        return visit(path.level1->row(), path.level1->name(), path.level2->row(), path.level2->name(),
                     path.level3.row(), path.level3.name(), texts, *match);
    });
    return calls;
}

} // namespace VeskData
