#pragma once

#include "data/query/free_filters.h"
#include "data/tables/adverts/advert_tables.h"
#include "data/tables/organisations/tbl_fil.h"
#include "data/tables/organisations/tbl_org.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace VeskData {

/// Makes the records of a list of organisations. Its user adds filters to the two iterators, moves the one over the
/// organisations and calls `next` on each row.
class org_list_cursor {
public:
    /// The callback must outlive the cursor.
    org_list_cursor(const tbl_org& table, const org_list_callback& callback);

    qit_table_filter& organisations() { return m_organisations; }
    /// Null when the file has no branches.
    qit_table_filter* filials() { return m_filials ? &m_filials->scan : nullptr; }

    /// Appends to the organisations' chain the test for a passing branch. Needs `filials`.
    void require_filial() { add_kfk_filter(m_organisations, m_filials->by_org); }
    /// Appends the test of the name.
    void require_name(std::wstring_view text);
    /// Takes list position, banner and micro comment from the rubric, if the file has them by rubric.
    /// The organisations must then come in ascending order.
    void advertise_in_rubric(std::uint32_t rubric);

    /// Hands the current organisation to the callback and returns its answer.
    bool next();
    std::uint32_t delivered() const { return m_delivered; }

private:
    struct filial_queries {
        explicit filial_queries(const tbl_fil& table) : scan(table), by_org(scan, "org"), comments(table) {}

        qit_table_filter scan;
        srv_filter_kfk by_org;
        tbl_fil::query_basecardscan comments;
    };

    void collect_filials();
    void merge_always_shown();
    void locate(fil_list_item& item);
    void fill_record();
    bool may_have_adverts();
    void fill_adverts();
    org_list_item::advert_kind find_ad_kind();
    void fill_own_placement();
    void fill_rubric_placement();

    const tbl_org& m_table;
    const org_list_callback& m_callback;
    org_list_item m_item;
    std::uint32_t m_delivered = 0;

    qit_table_filter m_organisations;
    text_field& m_name = m_organisations.add_text("name");
    number_field& m_id = m_organisations.add_number("id");
    flag_field& m_adv = m_organisations.add_flag("adv");
    number_field& m_ad_level = m_organisations.add_number("ad_level");
    number_field& m_ad_file = m_organisations.add_number("ad_file");
    number_field& m_discount_file = m_organisations.add_number("ad_discount_file");
    text_field& m_ad_comment = m_organisations.add_text("ad_comment");
    number_field& m_listpos = m_organisations.add_number("ad_listpos");
    number_field& m_banner = m_organisations.add_number("ad_banner");
    number_field& m_banner_warning = m_organisations.add_number("ad_banner_warning");
    text_field& m_microcomment = m_organisations.add_text("ad_microcomment");
    number_field& m_microcomment_warning = m_organisations.add_number("ad_microcomment_warning");

    std::optional<filial_queries> m_filials;
    std::optional<srv_idx_impl::cursor> m_always_shown;
    std::unique_ptr<tbl_address_elem::i_query_mapcoord_cached> m_points;
    std::optional<tbl_adprop::query_orgadprop> m_rubric_adverts;
    const std::vector<bool>* m_advert_marks = nullptr;
};

} // namespace VeskData
