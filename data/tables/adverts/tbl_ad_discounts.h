#pragma once

#include "data/query/qit_table_scan.h"
#include "data/storage/srv_idx_impl.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace VeskData {

/// Discounts and promotions. Times are Unix seconds, a warning is a row of tbl_ad_warnings and a picture one of
/// tbl_discount_picture; 0 means none.
class tbl_ad_discounts : public stored_as<"ad_discounts"> {
public:
    /// The texts are good only during the call that receives them.
    struct discountdata {
        std::uint32_t row = 0;
        const wchar_t* header = nullptr;
        const wchar_t* description = nullptr;
        std::uint32_t warning = 0;
        std::uint32_t pict = 0;
        std::int64_t begin_time = 0;
        std::int64_t end_time = 0;
    };

    /// Reads the row of the last successful `go_to`.
    class query : public qit_table_scan {
    public:
        using qit_table_scan::qit_table_scan;

        bool go_to(std::uint32_t row) { return seek(row); }
        std::wstring header() { return m_header.value(); }
        std::wstring description() { return m_description.value(); }
        std::wstring conditions() { return m_conditions.value(); }
        std::wstring promocode() { return m_promocode.value(); }
        std::wstring web_coupon_href() { return m_web_coupon_href.value(); }
        std::wstring web_coupon_alias() { return m_web_coupon_alias.value(); }
        std::uint64_t begin_time() { return m_begin_time.value(); }
        std::uint64_t end_time() { return m_end_time.value(); }
        std::uint32_t warning() { return m_warning.value(); }
        std::uint32_t pict() { return m_pict.value(); }

        discountdata record();

    private:
        text_field& m_header = add_text("header");
        text_field& m_description = add_text("description");
        text_field& m_conditions = add_text("conditions");
        text_field& m_promocode = add_text("promocode");
        text_field& m_web_coupon_href = add_text("web_coupon_href");
        text_field& m_web_coupon_alias = add_text("web_coupon_alias");
        number_field& m_begin_time = add_number("begin_time");
        number_field& m_end_time = add_number("end_time");
        number_field& m_warning = add_number("warning");
        number_field& m_pict = add_number("pict");
    };
    using i_query = query;

    /// Returns whether to go on.
    using discount_visitor = std::function<bool(const discountdata& discount)>;

    using stored_as::stored_as;

    std::unique_ptr<i_query> open_query() const { return std::make_unique<query>(*this); }

    /// Both return the number of calls.
    std::int32_t for_each_org_discount(const discount_visitor& visit, std::uint32_t org) const;
    std::int32_t for_each_fil_discount(const discount_visitor& visit, std::uint32_t fil) const;

private:
    std::int32_t for_each_listed(const srv_idx_impl* index, std::uint32_t key, const discount_visitor& visit) const;
};

} // namespace VeskData
