#pragma once

#include "data/query/qit_table_scan.h"

#include <cstdint>
#include <memory>

/// Banners, splash pictures and stored help files. Their queries read the row of the last successful `seek`, `first`
/// or `next`, and hand out the bytes as they were stored.
namespace VeskData {

class query_picture : public qit_table_scan {
public:
    using qit_table_scan::qit_table_scan;

    const byte_string& pict() { return m_pict.value(); }

private:
    bytes_field& m_pict = add_bytes("pict");
};

class query_banner : public query_picture {
public:
    using query_picture::query_picture;

    /// The advertiser; 0 for a closing splash that names none.
    std::uint32_t org() { return m_org.value(); }

private:
    number_field& m_org = add_number("org");
};

class query_splash : public query_banner {
public:
    using query_banner::query_banner;

    /// The advert behind the picture: a row of tbl_chm_store, and the article in it.
    std::uint32_t ad_file() { return m_ad_file.value(); }
    const wchar_t* ad_article() { return m_ad_article.value().c_str(); }

private:
    number_field& m_ad_file = add_number("ad_file");
    text_field& m_ad_article = add_text("ad_article");
};

class query_help_file : public qit_table_scan {
public:
    using qit_table_scan::qit_table_scan;

    /// Empty stands for the program's own help.
    const byte_string& data() { return m_data.value(); }

private:
    bytes_field& m_data = add_bytes("data");
};

/// A table that is read through one kind of query.
template <class Query>
class srv_picture_table_impl : public table_base {
public:
    using query = Query;
    using i_query = Query;

    using table_base::table_base;

    std::unique_ptr<i_query> make_query() const { return std::make_unique<query>(*this); }
    std::uint32_t row_count() const { return table_row_count(); }
};

using tbl_org_banner = stored_as<"org_banner", srv_picture_table_impl<query_picture>>;
using tbl_discount_picture = stored_as<"discount_picture", srv_picture_table_impl<query_picture>>;
using tbl_banner_main = stored_as<"banner_main", srv_picture_table_impl<query_banner>>;
using tbl_banner_toolbar = stored_as<"banner_toolbar", srv_picture_table_impl<query_banner>>;
/// Shown while the program starts, and therefore among the quick tables.
using tbl_front_splash = stored_as<"front_splash", srv_picture_table_impl<query_splash>>;
using tbl_back_splash = stored_as<"back_splash", srv_picture_table_impl<query_splash>>;
using tbl_chm_store = stored_as<"chm_store", srv_picture_table_impl<query_help_file>>;

} // namespace VeskData
