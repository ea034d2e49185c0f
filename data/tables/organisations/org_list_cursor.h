#pragma once

#include "data/query/listed_children_filter.h"
#include "data/tables/adverts/advert_tables.h"
#include "data/tables/organisations/org_adverts.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace VeskData {

/// Makes the records of a list of organisations. Its user adds filters to the two iterators, moves the one over the
/// organisations and calls `next` on each row.
class org_list_cursor {
public:
    /// The callback must outlive the cursor.
    org_list_cursor(const tbl_org& table, const org_list_callback& callback);

    qit_table_filter& organisations() { return m_organisations; }
    /// Null when the file has no branches.
    qit_table_filter* filials() { return m_filials ? &*m_filials : nullptr; }

    /// Appends to the organisations' chain the test for a passing branch. Needs `filials`.
    void require_filial() { add_kfk_filter(m_organisations, filials_by_org()); }
    /// The same, when only these branches may pass. The organisations must then come in ascending order.
    void add_row_list_filter(std::vector<std::uint32_t> rows);
    /// Appends the test of the name.
    void require_name(std::wstring_view text);
    /// Takes list position, banner and micro comment from the rubric, if the file has them by rubric.
    /// The organisations must then come in ascending order.
    void advertise_in_rubric(std::uint32_t rubric);

    /// Hands the current organisation to the callback and returns its answer.
    bool next();
    std::uint32_t delivered() const { return m_delivered; }

private:
    i_filter_by_children& filials_by_org();
    void collect_filials();
    void merge_always_shown();
    void locate(fil_list_item& item);
    void fill_record();
    void fill_own_placement(const org_adverts& adverts);
    void fill_rubric_placement();

    const tbl_org& m_table;
    const org_list_callback& m_callback;
    org_list_item m_item;
    std::vector<fil_list_item> m_fils; ///< Those of the item.
    std::uint32_t m_delivered = 0;

    qit_table_filter m_organisations;
    text_field& m_name = m_organisations.add_text("name");
    number_field& m_id = m_organisations.add_number("id");

    std::optional<qit_table_filter> m_filials;
    std::optional<srv_filter_kfk> m_indexed_filials; ///< Only one of these two is made.
    std::optional<listed_children_filter> m_listed_filials;
    std::optional<srv_idx_impl::cursor> m_always_shown;
    std::unique_ptr<tbl_address_elem::i_query_mapcoord_cached> m_points;

    org_advert_source m_adverts{m_table};
    text_reader m_microcomment{m_table, "ad_microcomment"};
    std::optional<tbl_adprop::query_orgadprop> m_rubric_adverts;
};

} // namespace VeskData
