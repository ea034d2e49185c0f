#include "data/tables/organisations/org_list_cursor.h"

#include "data/query/srv_filter_substring.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"

#include <algorithm>

namespace VeskData {
namespace {

/// A few bytes of a grouped column can promise billions of rows.
constexpr std::size_t kMostFilialsOfOrganisation = 1 << 20;

/// From this length on, a list has the marks of all advertisers worked out, to spare the others a dozen columns.
constexpr std::uint32_t kLongList = 100;

} // namespace

org_list_cursor::org_list_cursor(const tbl_org& table, const org_list_callback& callback)
    : m_table(table), m_callback(callback), m_organisations(table) {
    const table_set& tables = table.tables();
    const auto* filials = tables.get<tbl_fil>();
    if (!filials)
        return;
    m_filials.emplace(*filials);
    if (const auto* always_shown = tables.get<idx_org_to_alwaysshowfil>())
        m_always_shown = always_shown->make_cursor();
    if (const auto* addresses = tables.get<tbl_address_elem>())
        m_points = addresses->open_query_mapcoord_cached();
}

void org_list_cursor::require_name(std::wstring_view text) {
    m_organisations.add_free_filter(srv_filter_substring(m_name.reader(), text));
}

void org_list_cursor::advertise_in_rubric(std::uint32_t rubric) {
    if (const auto* adverts = m_table.tables().get<tbl_adprop>())
        m_rubric_adverts.emplace(*adverts, rubric);
}

bool org_list_cursor::next() {
    // Only the memory of the list is kept.
    m_item = {.org = m_organisations.row(), .fils = std::move(m_item.fils)};
    m_item.fils.clear();
    if (m_filials)
        collect_filials();
    fill_record();
    ++m_delivered;
    return m_callback(&m_item);
}

void org_list_cursor::collect_filials() {
    m_filials->by_org.visit_children(m_item.org, [this](std::uint32_t fil) {
        if (m_item.fils.size() == kMostFilialsOfOrganisation)
            throw_data_corrupted();
        m_item.fils.push_back({.fil = fil});
    });
    if (m_always_shown && !m_item.fils.empty())
        merge_always_shown();
    if (m_points)
        for (fil_list_item& item : m_item.fils)
            locate(item);
}

void org_list_cursor::merge_always_shown() {
    std::vector<fil_list_item>& fils = m_item.fils;
    for (bool found = m_always_shown->seek(m_item.org); found; found = m_always_shown->next()) {
        const std::uint32_t fil = m_always_shown->value;
        auto place = std::ranges::lower_bound(fils, fil, {}, &fil_list_item::fil);
        if (place == fils.end() || place->fil != fil)
            place = fils.insert(place, {.fil = fil, .only_always_shown = true});
        place->always_shown = true;
    }
}

void org_list_cursor::locate(fil_list_item& item) {
    item.map_oid = m_points->get_for_filial(item.fil);
    item.has_coords = m_points->has_coordinates();
    item.x = m_points->map_x();
    item.y = m_points->map_y();
}

void org_list_cursor::fill_record() {
    m_item.name = m_name.value().c_str();
    m_item.id = m_id.value();
    if (may_have_adverts())
        fill_adverts();
    if (m_rubric_adverts && m_rubric_adverts->find_org(m_item.org))
        fill_rubric_placement();
}

bool org_list_cursor::may_have_adverts() {
    if (m_delivered == kLongList)
        m_advert_marks = &m_table.advert_marks();
    return !m_advert_marks || m_item.org >= m_advert_marks->size() || (*m_advert_marks)[m_item.org];
}

void org_list_cursor::fill_adverts() {
    m_item.adv = m_adv.value();
    m_item.ad_level = m_ad_level.value();
    m_item.ad_file = m_ad_file.value();
    m_item.has_discount = m_discount_file.value() != 0;
    m_item.ad_kind = find_ad_kind();
    if (!m_rubric_adverts)
        fill_own_placement();
}

org_list_item::advert_kind org_list_cursor::find_ad_kind() {
    if (m_item.ad_file != 0)
        return org_list_item::ad_kind_article;
    const bool has_comment = !m_ad_comment.value().empty() || (m_filials && m_filials->comments.find(m_item.org) &&
                                                               m_filials->comments.has_ad_comment());
    return has_comment ? org_list_item::ad_kind_comment : org_list_item::ad_kind_none;
}

void org_list_cursor::fill_own_placement() {
    m_item.listpos = m_listpos.value();
    m_item.banner = m_banner.value();
    m_item.banner_warning = m_banner_warning.value();
    if (m_microcomment.value().empty())
        return;
    m_item.microcomment = m_microcomment.value().c_str();
    m_item.microcomment_warning = m_microcomment_warning.value();
}

void org_list_cursor::fill_rubric_placement() {
    m_item.listpos = m_rubric_adverts->ad_listpos();
    m_item.banner = m_rubric_adverts->ad_banner();
    m_item.banner_warning = m_rubric_adverts->ad_banner_warning();
    m_item.microcomment = m_rubric_adverts->ad_microcomment();
    m_item.microcomment_warning = m_rubric_adverts->ad_microcomment_warning();
}

} // namespace VeskData
