#pragma once

#include "data/query/qit_table_idxfilter.h"
#include "data/tables/table_with_uid.h"

#include <cstdint>
#include <memory>
#include <string>

/// Paid placements. A warning is a row of tbl_ad_warnings, a banner one of tbl_org_banner; 0 means none.
namespace VeskData {

/// How an organisation is advertised within one rubric.
class tbl_adprop : public stored_as<"org_adprop"> {
public:
    /// `find` a rubric, then `find_org` its organisations in ascending order; the values are those of the last found.
    class query_orgadprop : public qit_table_idxfilter {
    public:
        explicit query_orgadprop(const table_base& table, std::uint32_t rub = 0) : qit_table_idxfilter(table, "rub") {
            if (rub != 0)
                find(rub);
        }

        bool find(std::uint32_t rub) { return m_positioned = seek_key(rub); }
        /// Never moves back.
        bool find_org(std::uint32_t org) {
            while (m_positioned && m_org.value() < org)
                m_positioned = next();
            return m_positioned && m_org.value() == org;
        }

        std::uint32_t ad_listpos() { return m_listpos.value(); }
        std::uint32_t ad_banner() { return m_banner.value(); }
        std::uint32_t ad_banner_warning() { return m_banner_warning.value(); }
        /// Null when there is none.
        const wchar_t* ad_microcomment() {
            return m_microcomment.value().empty() ? nullptr : m_microcomment.value().c_str();
        }
        std::uint32_t ad_microcomment_warning() { return m_microcomment_warning.value(); }

    private:
        number_field& m_org = add_number("org");
        number_field& m_listpos = add_number("ad_listpos");
        number_field& m_banner = add_number("ad_banner");
        number_field& m_banner_warning = add_number("ad_banner_warning");
        text_field& m_microcomment = add_text("ad_microcomment");
        number_field& m_microcomment_warning = add_number("ad_microcomment_warning");
        bool m_positioned = false;
    };
    using i_query_orgadprop = query_orgadprop;

    using stored_as::stored_as;

    std::unique_ptr<i_query_orgadprop> open_query_orgadprop() const { return std::make_unique<query_orgadprop>(*this); }
};

/// Adverts shown with a level-3 rubric.
class tbl_rub3_advertisement : public stored_as<"rub3_advertisement", table_base, table_with_uid> {
public:
    /// Answers 0 or an empty text for a row or a column that does not exist.
    class query_by_rub : public row_query {
    public:
        using row_query::row_query;

        /// (1, 0) for a rubric without adverts.
        row_range rows_of(std::uint32_t rub) { return m_rub.rows_of(rub, {kFirstRow, 0}); }
        std::uint32_t org(std::uint32_t row) { return m_org.at(row); }
        std::wstring caption(std::uint32_t row) { return m_caption.at(row); }
        std::wstring text(std::uint32_t row) { return m_text.at(row); }
        std::uint32_t warning(std::uint32_t row) { return m_warning.at(row); }

    private:
        key_reader m_rub{table(), "rub"};
        number_reader m_org{table(), "org"};
        text_reader m_caption{table(), "caption"};
        text_reader m_text{table(), "text"};
        number_reader m_warning{table(), "warning"};
    };
    using i_query_by_rub = query_by_rub;

    using stored_as::stored_as;

    std::unique_ptr<i_query_by_rub> open_query() const { return std::make_unique<query_by_rub>(*this); }
};

class tbl_ad_warnings : public stored_as<"ad_warnings"> {
public:
    class query : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        const wchar_t* warning() { return m_warning.value().c_str(); }

    private:
        text_field& m_warning = add_text("warning");
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

/// The advert on printed pages.
class tbl_org_ad_print : public stored_as<"org_ad_print"> {
public:
    class query : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        std::uint32_t org() { return m_org.value(); }
        const byte_string& pict() { return m_pict.value(); }
        std::wstring text() { return m_text.value(); }

    private:
        number_field& m_org = add_number("org");
        bytes_field& m_pict = add_bytes("pict");
        text_field& m_text = add_text("text");
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

} // namespace VeskData
