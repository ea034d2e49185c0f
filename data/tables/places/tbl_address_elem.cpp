#include "data/tables/places/tbl_address_elem.h"

#include "data/query/qit_table_idxfilter.h"
#include "data/storage/read_ahead.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"
#include "data/tables/places/tbl_street.h"

#include <algorithm>

namespace VeskData {
namespace {

constexpr std::size_t kIntegersLead = 64;

/// The values of a column of integers in those rows. Being of one size, they can be fetched far ahead.
std::vector<std::int32_t> integers_at(const table_base& table, std::string_view column,
                                      std::span<const std::uint32_t> rows) {
    integer_reader reader(table, column);
    std::vector<std::int32_t> values(rows.size());
    if (!reader.seek(reader.first_row()))
        return values;
    const Tesvil::byte_span stored = reader.remaining_data();
    const auto offset_of = [first = reader.first_row()](std::uint32_t row) {
        return (row - first) * sizeof(std::int32_t);
    };
    for (std::size_t i = 0; i < rows.size(); ++i) {
        if (i + kIntegersLead < rows.size())
            prefetch_line(stored.data() + std::min(offset_of(rows[i + kIntegersLead]), stored.size()));
        data_cursor cursor(stored.data(), stored.data() + stored.size());
        cursor.take(offset_of(rows[i]));
        Private::decode(cursor, values[i]);
    }
    return values;
}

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
    const row_range rows = key_reader(*this, "street").rows_of(street_row);
    flag_reader is_dir(*this, "is_dir");
    std::uint32_t calls = 0;
    for (std::uint32_t row = rows.first; row < rows.first + rows.count && is_dir.seek(row);) {
        if (!is_dir.value()) {
            row = is_dir.group_end_row();
            continue;
        }
        ++calls;
        if (!visit(row++))
            break;
    }
    return calls;
}

std::vector<mapped_address> tbl_address_elem::find_dir_addresses_in(const i_filter_spatial& area) const {
    if (!has_map_coordinates())
        return {};
    const address_stretches& stretches = m_stretches.get([this] { return measure_stretches(); });
    const std::vector<std::uint32_t> near = stretches.rows_near(area.bounds());
    const std::vector<std::int32_t> xs = integers_at(*this, "map_x", near);
    const std::vector<std::int32_t> ys = integers_at(*this, "map_y", near);
    std::vector<mapped_address> found;
    found.reserve(near.size());
    for (std::size_t i = 0; i < near.size(); ++i)
        if (area.contains(xs[i], ys[i]))
            found.push_back({.row = near[i], .x = xs[i], .y = ys[i]});

    number_reader map_oid(*this, "map_oid");
    visit_reading_ahead(
        *map_oid.column(), found, [&](mapped_address& address) { address.map_oid = map_oid.at(address.row); },
        &mapped_address::row);
    return found;
}

address_stretches tbl_address_elem::measure_stretches() const {
    address_stretches stretches;
    query_mapcoord_scan scan(*this, true);
    number_field& street = scan.add_number("street");
    for (bool found = scan.first(); found && scan.row() <= table_row_count(); found = scan.next())
        stretches.add(scan.row(), street.value(), scan.map_x(), scan.map_y());
    stretches.arrange();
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
