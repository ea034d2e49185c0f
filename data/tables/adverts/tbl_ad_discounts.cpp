#include "data/tables/adverts/tbl_ad_discounts.h"

#include "data/storage/table_set.h"
#include "data/tables/indexes.h"

namespace VeskData {

tbl_ad_discounts::discountdata tbl_ad_discounts::query::record() {
    return {.row = row(),
            .header = m_header.value().c_str(),
            .description = m_description.value().c_str(),
            .warning = warning(),
            .pict = pict(),
            .begin_time = m_begin_time.value(),
            .end_time = m_end_time.value()};
}

std::int32_t tbl_ad_discounts::for_each_org_discount(const discount_visitor& visit, std::uint32_t org) const {
    return for_each_listed(tables().get<idx_org_to_discounts>(), org, visit);
}

std::int32_t tbl_ad_discounts::for_each_fil_discount(const discount_visitor& visit, std::uint32_t fil) const {
    return for_each_listed(tables().get<idx_fil_to_discounts>(), fil, visit);
}

std::int32_t tbl_ad_discounts::for_each_listed(const srv_idx_impl* index, std::uint32_t key,
                                               const discount_visitor& visit) const {
    const auto rows = index ? index->lookup(key) : nullptr;
    if (!rows)
        return 0;
    query discounts(*this);
    std::int32_t calls = 0;
    for (const std::uint32_t row : *rows) {
        if (!discounts.go_to(row))
            continue;
        ++calls;
        if (!visit(discounts.record()))
            break;
    }
    return calls;
}

} // namespace VeskData
