#pragma once

#include "data/query/qit_table_idxfilter.h"

#include <cstdint>
#include <memory>
#include <string>

/// The themed start pages of the organisation directory.
namespace VeskData {

class tbl_start_org_group : public stored_as<"start_org_group"> {
public:
    class query : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        std::wstring description() { return m_description.value(); }
        std::wstring template_path() { return m_template_path.value(); }
        std::wstring banner_path() { return m_banner_path.value(); }

    private:
        text_field& m_description = add_text("description");
        text_field& m_template_path = add_text("template_path");
        text_field& m_banner_path = add_text("banner_path");
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

/// Walks the rows of one group: `find`, then `next`.
class start_group_scan : public qit_table_idxfilter {
public:
    explicit start_group_scan(const table_base& table) : qit_table_idxfilter(table, "start_org_group") {}

    bool find(std::uint32_t group) { return seek_key(group); }
};

class tbl_start_org_group_org : public stored_as<"start_org_group_org"> {
public:
    class query : public start_group_scan {
    public:
        using start_group_scan::start_group_scan;

        std::uint32_t org() { return m_org.value(); }
        std::wstring comment() { return m_comment.value(); }
        /// A row of tbl_ad_warnings, or 0.
        std::uint32_t comment_warning() { return m_comment_warning.value(); }
        std::uint32_t ad_level() { return m_ad_level.value(); }

    private:
        number_field& m_org = add_number("org");
        text_field& m_comment = add_text("comment");
        number_field& m_comment_warning = add_number("comment_warning");
        number_field& m_ad_level = add_number("ad_level");
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

class tbl_start_org_group_rub : public stored_as<"start_org_group_rub"> {
public:
    class query : public start_group_scan {
    public:
        using start_group_scan::start_group_scan;

        std::uint32_t rub3() { return m_rub3.value(); }

    private:
        number_field& m_rub3 = add_number("rub3");
    };
    using i_query = query;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }
};

} // namespace VeskData
