#pragma once

#include "data/query/qit_table_scan.h"
#include "data/tables/computed_once.h"
#include "data/tables/organisations/org_list_item.h"
#include "data/tables/table_with_uid.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace VeskData {

class advert_summary;
class i_external_index_filter;

/// An article in one of the stored help files (tbl_chm_store).
struct advert_article {
    std::uint32_t file = 0;
    std::wstring article;

    bool operator==(const advert_article&) const = default;
};

/// The firms and institutions of the city. Its queries answer 0, false or an empty text for a row or a column that
/// does not exist.
class tbl_org : public stored_as<"org", table_base, table_with_uid> {
public:
    class query_info : public row_query {
    public:
        using row_query::row_query;

        /// The reference is good until the next call.
        const std::wstring& name(std::uint32_t row) { return m_name.at(row); }

    private:
        text_reader m_name{table(), "name"};
    };
    using i_query_info = query_info;

    /// Reads the row of the last successful `go_to`. A warning is a row of tbl_ad_warnings.
    class query_cardscan : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        std::uint32_t id() { return m_id.value(); }
        std::uint32_t ad_level() { return m_ad_level.value(); }
        std::uint32_t ad_file() { return m_ad_file.value(); }
        const wchar_t* name() { return m_name.value().c_str(); }
        const wchar_t* ad_comment() { return m_ad_comment.value().c_str(); }
        std::uint32_t ad_comment_warning() { return m_ad_comment_warning.value(); }
        /// Null when the file lacks the column.
        const wchar_t* ad_microcomment() { return m_microcomment.exists() ? m_microcomment.value().c_str() : nullptr; }
        std::uint32_t ad_microcomment_warning() { return m_microcomment_warning.value(); }
        std::uint32_t ad_banner_warning() { return m_ad_banner_warning.value(); }
        /// Whether get_discount has an article; has_discounts tells of rows in tbl_ad_discounts.
        bool has_discount() { return m_ad_discount_file.value() != 0; }
        std::uint32_t real_fil_count() { return m_real_fil_count.value(); }
        bool has_discounts() { return m_has_discounts.value(); }

    private:
        number_field& m_id = add_number("id");
        text_field& m_name = add_text("name");
        text_field& m_ad_comment = add_text("ad_comment");
        number_field& m_ad_level = add_number("ad_level");
        number_field& m_ad_file = add_number("ad_file");
        number_field& m_ad_comment_warning = add_number("ad_comment_warning");
        text_field& m_microcomment = add_text("ad_microcomment");
        number_field& m_microcomment_warning = add_number("ad_microcomment_warning");
        number_field& m_ad_banner_warning = add_number("ad_banner_warning");
        number_field& m_ad_discount_file = add_number("ad_discount_file");
        number_field& m_real_fil_count = add_number("real_fil_count");
        flag_field& m_has_discounts = add_flag("has_discounts");
    };
    using i_query_cardscan = query_cardscan;

    class org_listpos : public row_query {
    public:
        using row_query::row_query;

        std::uint32_t listpos(std::uint32_t row) { return m_listpos.at(row); }

    private:
        number_reader m_listpos{table(), "ad_listpos"};
    };
    using i_org_listpos = org_listpos;

    /// The structured search: list_by_params.h.
    class list_by_params;
    using i_list_by_params = list_by_params;
    using i_external_index_filter = VeskData::i_external_index_filter;

    using stored_as::stored_as;

    std::unique_ptr<i_query_info> open_query_info() const { return std::make_unique<query_info>(*this); }
    std::unique_ptr<i_query_cardscan> open_query_cardscan() const { return std::make_unique<query_cardscan>(*this); }
    std::unique_ptr<i_org_listpos> open_org_listpos() const { return std::make_unique<org_listpos>(*this); }
    std::unique_ptr<i_list_by_params> open_list_by_params() const;

    std::uint32_t size() const { return table_row_count(); }
    std::wstring get_name(std::uint32_t row) const { return query_info(*this).name(row); }

    /// Null unless the organisation has both a file and an article.
    std::unique_ptr<advert_article> get_ad(std::uint32_t row) const;
    /// Never null.
    std::unique_ptr<advert_article> get_discount(std::uint32_t row) const;

    /// Both deliver organisations with all their branches, and return the number of records.
    std::uint32_t list_org(const org_list_callback& callback, std::uint32_t row) const;
    std::uint32_t list_first_page(const org_list_callback& callback) const;

    /// Asked for each record until it answers: null for the first few, for whose sake no column is read in full.
    const advert_summary* advert_summary_when_worthwhile() const;

private:
    std::uint32_t list_rows(const org_list_callback& callback, const std::vector<std::uint32_t>& rows) const;

    mutable std::atomic<std::uint32_t> m_early_records = 0;
    computed_once<std::shared_ptr<const advert_summary>> m_advert_summary;
};

/// The organisations that the directory opens with.
class tbl_org_firstpage : public stored_as<"org_firstpage"> {
public:
    using stored_as::stored_as;

    /// Their rows by descending list position; equals come in an order that changes every second. Null for none.
    std::shared_ptr<std::vector<std::uint32_t>> first_page_list() const;
};

} // namespace VeskData
