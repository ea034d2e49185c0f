#include "data/tables/places/tbl_address_elem.h"

#include "data/query/qit_table_idxfilter.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"
#include "data/tables/places/tbl_street.h"

#include <algorithm>

namespace VeskData {
namespace {

constexpr std::uint32_t kStretchRows = 16;

} // namespace

tbl_address_elem::query_address::query_address(const table_base& addresses) : row_query(addresses) {
    if (const tbl_street* streets = addresses.tables().get<tbl_street>())
        m_streets.emplace(*streets);
}

std::unique_ptr<address_record> tbl_address_elem::query_address::get(std::uint32_t row) {
    if (row == 0 || !m_building.seek(row))
        return nullptr;
    return std::make_unique<address_record>(address_record{
        m_streets ? m_streets->get(m_street.at(row)) : name_in_city(), m_building.value(), m_priority.at(row), row});
}

const std::vector<address_record>& tbl_address_elem::query_addresses::get(std::uint32_t key) {
    static const std::vector<address_record> kNoAddresses;
    if (!m_rows.seek(key))
        return kNoAddresses;
    m_records.clear();
    do {
        if (const auto record = m_address.get(m_rows.value))
            m_records.push_back(std::move(*record));
    } while (m_rows.next());
    if (!std::ranges::is_sorted(m_records, {}, &address_record::priority))
        std::ranges::stable_sort(m_records, {}, &address_record::priority);
    return m_records;
}

std::uint32_t tbl_address_elem::query_mapoid::get(std::uint32_t row) {
    const std::uint32_t map_oid = row == 0 ? 0 : m_map_oid.at(row);
    m_point_row = map_oid != 0 && m_map_x.exists() && m_map_y.exists() ? row : 0;
    return map_oid;
}

tbl_address_elem::query_mapcoord_scan::query_mapcoord_scan(const table_base& addresses, bool only_dir)
    : qit_table_filter(addresses) {
    if (only_dir)
        add_filter(add_flag("is_dir"), srv_filter_flag());
    add_filter(m_map_oid, srv_filter_flag());
}

std::unique_ptr<tbl_address_elem::i_query_addresses> tbl_address_elem::addresses_of_map_object() const {
    return addresses_in(tables().get<idx_map_to_addrelem>());
}

std::unique_ptr<tbl_address_elem::i_query_addresses> tbl_address_elem::addresses_of_filial() const {
    return addresses_in(tables().get<idx_fil_to_addrelem>());
}

std::unique_ptr<tbl_address_elem::i_query_addresses> tbl_address_elem::addresses_in(const srv_idx_impl* index) const {
    return index ? std::make_unique<query_addresses>(*this, *index) : nullptr;
}

std::unique_ptr<tbl_address_elem::i_query_mapcoord_cached> tbl_address_elem::open_query_mapcoord_cached() const {
    const auto* index = tables().get<idx_fil_to_addrelem>();
    return index && has_map_coordinates() ? std::make_unique<query_mapcoord_cached>(*this, *index) : nullptr;
}

std::unique_ptr<tbl_address_elem::i_query_mapcoord_scan>
tbl_address_elem::open_query_mapcoord_scan(bool only_dir) const {
    return has_map_coordinates() ? std::make_unique<query_mapcoord_scan>(*this, only_dir) : nullptr;
}

std::vector<address_record> tbl_address_elem::find_addresses(std::uint32_t map_oid) const {
    const auto query = addresses_of_map_object();
    return query ? query->get(map_oid) : std::vector<address_record>();
}

std::vector<address_record> tbl_address_elem::building_addresses(std::uint32_t row) const {
    if (const std::uint32_t map_oid = find_by_mapoid(row); map_oid != 0)
        return find_addresses(map_oid);
    const auto record = query_address(*this).get(row);
    return record ? std::vector{*record} : std::vector<address_record>();
}

std::uint32_t tbl_address_elem::enumerate_addresses(const address_visitor& visit, std::uint32_t street_row,
                                                    std::wstring_view text) const {
    return enumerate({}, visit, street_row, text);
}

std::uint32_t tbl_address_elem::enumerate_map_addresses(const address_visitor& visit, std::uint32_t street_row,
                                                        std::wstring_view text) const {
    return enumerate("is_map", visit, street_row, text);
}

std::uint32_t tbl_address_elem::enumerate_dir_addresses(const address_visitor& visit, std::uint32_t street_row,
                                                        std::wstring_view text) const {
    return enumerate("is_dir", visit, street_row, text);
}

std::uint32_t tbl_address_elem::enumerate_dir_rows(const row_visitor& visit, std::uint32_t street_row) const {
    qit_table_idxfilter scan(*this, "street");
    scan.add_filter(scan.add_flag("is_dir"), srv_filter_flag());
    return scan.visit_key(street_row, [&] { return visit(scan.row()); });
}

std::vector<mapped_address> tbl_address_elem::find_dir_addresses_in(const i_filter_spatial& area) const {
    if (!has_map_coordinates())
        return {};
    const auto& stretches = m_stretch_bounds.get([this] { return measure_stretches(); });
    const spatial_bounds bounds = area.bounds();
    flag_reader is_dir(*this, "is_dir");
    integer_reader map_x(*this, "map_x");
    integer_reader map_y(*this, "map_y");
    number_reader map_oid(*this, "map_oid");

    std::vector<mapped_address> found;
    for (std::uint32_t stretch = 0; stretch < stretches.size(); ++stretch) {
        if (!bounds.overlaps(stretches[stretch]))
            continue;
        const std::uint32_t first_row = kFirstRow + stretch * kStretchRows;
        for (std::uint32_t row = first_row; row < first_row + kStretchRows; ++row) {
            if (is_dir.at(row) && area.contains(map_x.at(row), map_y.at(row)) && map_oid.at(row) != 0)
                found.push_back({map_oid.value(), row});
        }
    }
    return found;
}

std::vector<spatial_bounds> tbl_address_elem::measure_stretches() const {
    std::vector<spatial_bounds> stretches;
    query_mapcoord_scan scan(*this, true);
    for (bool found = scan.first(); found && scan.row() <= table_row_count(); found = scan.next()) {
        stretches.resize((scan.row() - kFirstRow) / kStretchRows + 1, kEmptyBounds);
        spatial_bounds& bounds = stretches.back();
        bounds = {std::min(bounds.x_min, scan.map_x()), std::max(bounds.x_max, scan.map_x()),
                  std::min(bounds.y_min, scan.map_y()), std::max(bounds.y_max, scan.map_y())};
    }
    return stretches;
}

std::uint32_t tbl_address_elem::enumerate(std::string_view flag_column, const address_visitor& visit,
                                          std::uint32_t street_row, std::wstring_view text) const {
    qit_table_idxfilter scan(*this, "street");
    if (!flag_column.empty())
        scan.add_filter(scan.add_flag(flag_column), srv_filter_flag());
    text_field& building = scan.add_substring_filter("building", text);
    return scan.visit_key(street_row, [&] { return visit(scan.row(), building.value().c_str()); });
}

} // namespace VeskData
