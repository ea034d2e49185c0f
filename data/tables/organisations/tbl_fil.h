#pragma once

#include "data/query/qit_table_idxfilter.h"
#include "data/tables/places/tbl_address_elem.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace VeskData {

/// The branches ("filials") of the organisations; those of one organisation are consecutive.
class tbl_fil : public stored_as<"fil", table_base, table_with_uid> {
public:
    using query_org = key_reader;
    using i_query_org = query_org;

    class query_basecardscan : public row_query {
    public:
        using row_query::row_query;

        /// False for an organisation without branches.
        bool find(std::uint32_t org);
        /// Whether any branch of the organisation last found has one.
        bool has_ad_comment() const { return m_has_ad_comment; }

    private:
        key_reader m_org{table(), "org"};
        text_reader m_ad_comment{table(), "ad_comment"};
        bool m_has_ad_comment = false;
    };
    using i_query_basecardscan = query_basecardscan;

    /// Walks the branches of an organisation (`find`, then `next`) or stands on a single one (`go_to`).
    /// A column that the file lacks reads as 0, false or empty unless said otherwise.
    class query_cardscan : public qit_table_idxfilter {
    public:
        explicit query_cardscan(const table_base& table);

        bool find(std::uint32_t org) { return seek_key(org); }
        bool go_to(std::uint32_t row) { return seek(row); }

        /// By ascending priority. The map object and the point are those of the first.
        const std::vector<address_record>& addresses();
        std::uint32_t map_oid();
        bool has_map_point() { return map_oid() != 0 && m_points->has_coordinates(); }
        std::int32_t map_x() { return has_map_point() ? m_points->map_x() : 0; }
        std::int32_t map_y() { return has_map_point() ? m_points->map_y() : 0; }

        const wchar_t* title() { return m_title.value().c_str(); }
        const wchar_t* office() { return m_office.value().c_str(); }
        const wchar_t* ad_comment() { return m_ad_comment.value().c_str(); }
        std::uint32_t ad_comment_warning() { return m_ad_comment_warning.value(); }
        const wchar_t* http() { return m_http.value().c_str(); }
        const wchar_t* mailto() { return m_mailto.value().c_str(); }
        /// A row of tbl_wrk_time, or 0.
        std::uint32_t wrk_time() { return m_wrk_time.value(); }
        /// Null when the file lacks the column.
        const wchar_t* wrk_time_comment() { return m_time_comment.exists() ? m_time_comment.value().c_str() : nullptr; }
        /// True when the file lacks the column.
        bool real_fil() { return !m_real_fil.exists() || m_real_fil.value(); }
        /// About the branch's page on the reviews site.
        bool show_dresk_link() { return m_show_dresk_link.value(); }
        std::uint32_t dresk_review_count() { return m_dresk_review_count.value(); }
        row_uid uid() { return m_uids.uid(row()); }

    private:
        text_field& m_office = add_text("office");
        text_field& m_ad_comment = add_text("ad_comment");
        text_field& m_title = add_text("title");
        text_field& m_http = add_text("http");
        text_field& m_mailto = add_text("mailto");
        number_field& m_wrk_time = add_number("wrk_time");
        text_field& m_time_comment = add_text("wrk_time_comment");
        flag_field& m_real_fil = add_flag("real_fil");
        number_field& m_ad_comment_warning = add_number("ad_comment_warning");
        flag_field& m_show_dresk_link = add_flag("show_dresk_link");
        number_field& m_dresk_review_count = add_number("dresk_review_count");
        query_uid m_uids{table()};

        std::unique_ptr<tbl_address_elem::i_query_addresses> m_address_lists;
        std::unique_ptr<tbl_address_elem::i_query_mapoid> m_points;
        std::vector<address_record> m_addresses;
        std::uint32_t m_addresses_row = 0; ///< The branch that m_addresses were read for.
    };
    using i_query_cardscan = query_cardscan;

    using stored_as::stored_as;

    std::unique_ptr<i_query_org> open_query_org() const { return std::make_unique<query_org>(*this, "org"); }
    std::unique_ptr<i_query_basecardscan> open_query_basecardscan() const {
        return std::make_unique<query_basecardscan>(*this);
    }
    std::unique_ptr<i_query_cardscan> open_query_cardscan() const { return std::make_unique<query_cardscan>(*this); }
};

} // namespace VeskData
