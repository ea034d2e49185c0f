#pragma once

#include "data/tables/organisations/org_list_item.h"
#include "data/tables/organisations/tbl_fil.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace VeskData {

class tbl_org;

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

/// Gathers an organisation's adverts from a dozen columns.
class org_advert_reader : public row_query {
public:
    explicit org_advert_reader(const table_base& organisations);

    org_adverts read(std::uint32_t org);

private:
    org_list_item::advert_kind find_kind(std::uint32_t org);

    flag_reader m_adv{table(), "adv"};
    number_reader m_ad_level{table(), "ad_level"};
    number_reader m_ad_file{table(), "ad_file"};
    number_reader m_discount_file{table(), "ad_discount_file"};
    text_reader m_ad_comment{table(), "ad_comment"};
    number_reader m_listpos{table(), "ad_listpos"};
    number_reader m_banner{table(), "ad_banner"};
    number_reader m_banner_warning{table(), "ad_banner_warning"};
    text_reader m_microcomment{table(), "ad_microcomment"};
    number_reader m_microcomment_warning{table(), "ad_microcomment_warning"};
    std::optional<tbl_fil::query_basecardscan> m_filial_comments;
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

/// Where a list gets them. A lone card reads just its own row; long lists share the summary.
class org_advert_source {
public:
    explicit org_advert_source(const tbl_org& table) : m_table(table) {}

    org_adverts of(std::uint32_t org);

private:
    const tbl_org& m_table;
    const advert_summary* m_summary = nullptr;
    std::optional<org_advert_reader> m_reader;
};

} // namespace VeskData
