#include "data/tables/organisations/org_adverts.h"

#include "data/storage/table_set.h"
#include "data/tables/organisations/tbl_org.h"

#include <algorithm>
#include <bit>

namespace VeskData {
namespace {

constexpr std::uint32_t kGroupRows = 32;
constexpr org_adverts kNoAdverts;

/// Calls `visit(row)` for the rows of a column whose value is not 0, false or empty.
template <class T, class Visitor>
void visit_filled_rows(const table_base& table, std::string_view column, Visitor visit) {
    const std::uint32_t end_row = kFirstRow + table.table_row_count();
    field_reader<T> values(table, column);
    for (bool found = values.seek(kFirstRow); found; found = values.seek(values.group_end_row())) {
        if (values.value() == T())
            continue;
        for (std::uint32_t row = values.row(); row < std::min(values.group_end_row(), end_row); ++row)
            visit(row);
    }
}

/// A bit for each row: clear when it has none of the adverts of org_adverts.
std::vector<bool> mark_advertisers(const table_base& organisations) {
    std::vector<bool> marks(kFirstRow + organisations.table_row_count());
    const auto mark = [&marks](std::uint32_t org) {
        if (org < marks.size())
            marks[org] = true;
    };
    visit_filled_rows<bool>(organisations, "adv", mark);
    for (const char* column :
         {"ad_level", "ad_file", "ad_discount_file", "ad_listpos", "ad_banner", "ad_banner_warning"})
        visit_filled_rows<std::uint32_t>(organisations, column, mark);
    for (const char* column : {"ad_comment", "ad_microcomment"})
        visit_filled_rows<std::wstring>(organisations, column, mark);
    if (const auto* filials = organisations.tables().get<tbl_fil>()) {
        tbl_fil::query_org owners(*filials, "org");
        visit_filled_rows<std::wstring>(*filials, "ad_comment", [&](std::uint32_t fil) { mark(owners.key_of(fil)); });
    }
    return marks;
}

} // namespace

org_advert_reader::org_advert_reader(const table_base& organisations) : row_query(organisations) {
    if (const auto* filials = organisations.tables().get<tbl_fil>())
        m_filial_comments.emplace(*filials);
}

org_adverts org_advert_reader::read(std::uint32_t org) {
    const bool has_microcomment = !m_microcomment.at(org).empty();
    return {.kind = find_kind(org),
            .file = m_ad_file.at(org),
            .level = m_ad_level.at(org),
            .adv = m_adv.at(org),
            .has_discount = m_discount_file.at(org) != 0,
            .has_microcomment = has_microcomment,
            .microcomment_warning = has_microcomment ? m_microcomment_warning.at(org) : 0,
            .listpos = m_listpos.at(org),
            .banner = m_banner.at(org),
            .banner_warning = m_banner_warning.at(org)};
}

org_list_item::advert_kind org_advert_reader::find_kind(std::uint32_t org) {
    if (m_ad_file.at(org) != 0)
        return org_list_item::ad_kind_article;
    const bool has_comment = !m_ad_comment.at(org).empty() ||
                             (m_filial_comments && m_filial_comments->find(org) && m_filial_comments->has_ad_comment());
    return has_comment ? org_list_item::ad_kind_comment : org_list_item::ad_kind_none;
}

advert_summary::advert_summary(const table_base& organisations) {
    const std::vector<bool> marks = mark_advertisers(organisations);
    org_advert_reader reader(organisations);
    for (std::uint32_t org = 0; org < marks.size(); ++org) {
        if (org % kGroupRows == 0)
            m_groups.push_back({.first_record = static_cast<std::uint32_t>(m_records.size())});
        if (!marks[org])
            continue;
        m_groups.back().advertisers |= 1U << org % kGroupRows;
        m_records.push_back(reader.read(org));
    }
}

const org_adverts& advert_summary::of(std::uint32_t org) const {
    if (org / kGroupRows >= m_groups.size())
        return kNoAdverts;
    const row_group& group = m_groups[org / kGroupRows];
    const std::uint32_t bit = 1U << org % kGroupRows;
    if ((group.advertisers & bit) == 0)
        return kNoAdverts;
    return m_records[group.first_record + std::popcount(group.advertisers & (bit - 1))];
}

org_adverts org_advert_source::of(std::uint32_t org) {
    if (!m_summary)
        m_summary = m_table.advert_summary_when_worthwhile();
    if (m_summary)
        return m_summary->of(org);
    if (!m_reader)
        m_reader.emplace(m_table);
    return m_reader->read(org);
}

} // namespace VeskData
