#pragma once

#include "data/tables/organisations/org_list_item.h"
#include "data/tables/organisations/tbl_fil.h"

#include <cstdint>
#include <vector>

namespace VeskData {

/// What a list tells of an organisation's adverts, without their texts. The last five hold only outside a rubric.
struct org_adverts {
    org_list_item::advert_kind kind = org_list_item::ad_kind_none;
    std::uint32_t file = 0;
    std::uint32_t level = 0;
    bool adv = false;
    bool has_discount = false;
    bool has_microcomment = false;
    std::uint32_t microcomment_warning = 0;
    std::uint32_t listpos = 0;
    std::uint32_t banner = 0;
    std::uint32_t banner_warning = 0;
};

/// The adverts of all organisations, worked out beforehand: two bits for each organisation, and a record for the few
/// that advertise.
class advert_summary {
public:
    /// Reads the columns of adverts in full.
    explicit advert_summary(const table_base& organisations);

    const org_adverts& of(std::uint32_t org) const;

private:
    /// Of as many consecutive rows as it has bits.
    struct row_group {
        std::uint32_t advertisers = 0;
        std::uint32_t first_record = 0;
    };

    std::vector<row_group> m_groups;
    std::vector<org_adverts> m_records;
};

} // namespace VeskData
