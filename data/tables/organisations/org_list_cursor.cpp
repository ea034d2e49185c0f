#include "data/tables/organisations/org_list_cursor.h"

#include "data/query/srv_filter_substring.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"

#include <algorithm>

namespace VeskData {
namespace {

/// A few bytes of a grouped column can promise billions of rows.
constexpr std::size_t kMostFilialsOfOrganisation = 1 << 20;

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

void org_list_cursor::add_row_list_filter(std::vector<std::uint32_t> rows) {
    m_listed_filials.emplace(*m_filials, "org", std::move(rows));
    m_listed_filials->read_ahead_for_parents(*m_name.reader().column());
    m_listed_filials->read_ahead_for_parents(*m_id.reader().column());
    if (m_points)
        m_listed_filials->read_ahead_for_children(m_points->addresses_of_filials());
    require_filial();
}

i_filter_by_children& org_list_cursor::filials_by_org() {
    if (m_listed_filials)
        return *m_listed_filials;
    return m_indexed_filials ? *m_indexed_filials : m_indexed_filials.emplace(*m_filials, "org");
}

void org_list_cursor::require_name(std::wstring_view text) {
    m_organisations.add_free_filter(srv_filter_substring(m_name.reader(), text));
}

void org_list_cursor::advertise_in_rubric(std::uint32_t rubric) {
    if (const auto* adverts = m_table.tables().get<tbl_adprop>())
        m_rubric_adverts.emplace(*adverts, rubric);
}

bool org_list_cursor::next() {
    m_item = {.org = m_organisations.row()};
    if (m_filials)
        collect_filials();
    fill_record();
    ++m_delivered;
    return m_callback(&m_item);
}

void org_list_cursor::collect_filials() {
    m_fils.clear();
    i_filter_by_children& passing = filials_by_org();
    for (std::uint32_t fil = passing.first_child(m_item.org); fil != 0; fil = passing.next_child()) {
        if (m_fils.size() == kMostFilialsOfOrganisation)
            throw_data_corrupted();
        m_fils.push_back({.fil = fil});
    }
    if (m_always_shown && !m_fils.empty())
        merge_always_shown();
    if (m_points)
        for (fil_list_item& item : m_fils)
            locate(item);
    m_item.fils = m_fils;
}

void org_list_cursor::merge_always_shown() {
    for (bool found = m_always_shown->seek(m_item.org); found; found = m_always_shown->next()) {
        const std::uint32_t fil = m_always_shown->value;
        auto place = std::ranges::lower_bound(m_fils, fil, {}, &fil_list_item::fil);
        if (place == m_fils.end() || place->fil != fil)
            place = m_fils.insert(place, {.fil = fil, .only_always_shown = true});
        place->always_shown = true;
    }
}

void org_list_cursor::locate(fil_list_item& item) {
    const mapped_address address = m_points->locate_filial(item.fil);
    item.map_oid = address.map_oid;
    item.has_coords = address.map_oid != 0;
    item.x = address.x;
    item.y = address.y;
}

void org_list_cursor::fill_record() {
    m_item.name = m_name.value().c_str();
    m_item.id = m_id.value();
    const org_adverts adverts = m_adverts.of(m_item.org);
    m_item.adv = adverts.adv;
    m_item.has_discount = adverts.has_discount;
    m_item.ad_kind = adverts.kind;
    m_item.ad_file = adverts.file;
    m_item.ad_level = adverts.level;
    if (!m_rubric_adverts)
        fill_own_placement(adverts);
    else if (m_rubric_adverts->find_org(m_item.org))
        fill_rubric_placement();
}

void org_list_cursor::fill_own_placement(const org_adverts& adverts) {
    m_item.listpos = adverts.listpos;
    m_item.banner = adverts.banner;
    m_item.banner_warning = adverts.banner_warning;
    if (!adverts.has_microcomment)
        return;
    m_item.microcomment = m_microcomment.at(m_item.org).c_str();
    m_item.microcomment_warning = adverts.microcomment_warning;
}

void org_list_cursor::fill_rubric_placement() {
    m_item.listpos = m_rubric_adverts->ad_listpos();
    m_item.banner = m_rubric_adverts->ad_banner();
    m_item.banner_warning = m_rubric_adverts->ad_banner_warning();
    m_item.microcomment = m_rubric_adverts->ad_microcomment();
    m_item.microcomment_warning = m_rubric_adverts->ad_microcomment_warning();
}

} // namespace VeskData
