#include "data/tables/organisations/address_finder.h"

#include <algorithm>

namespace VeskData {
namespace {

address_finder::rows first_of_each_building(std::vector<mapped_address> addresses) {
    std::ranges::sort(addresses);
    address_finder::rows firsts;
    for (std::size_t i = 0; i < addresses.size(); ++i)
        if (i == 0 || addresses[i].map_oid != addresses[i - 1].map_oid)
            firsts.push_back(addresses[i].row);
    std::ranges::sort(firsts);
    return firsts;
}

} // namespace

bool address_finder::is_in_area(std::uint32_t address) {
    return !m_area || (m_points.get(address) != 0 && m_points.has_coordinates() &&
                       m_area->contains(m_points.map_x(), m_points.map_y()));
}

address_finder::rows address_finder::of_building(const srv_idx_impl& map_to_addrelem, std::uint32_t map_oid) {
    rows found;
    srv_idx_impl::cursor addresses = map_to_addrelem.make_cursor();
    for (bool more = addresses.seek(map_oid); more; more = addresses.next())
        if (is_in_area(addresses.value))
            found.push_back(addresses.value);
    return found;
}

address_finder::rows address_finder::of_street(std::uint32_t street) {
    rows found;
    const auto keep = [&](std::uint32_t address) {
        if (address > m_addresses.table_row_count())
            return false;
        if (is_in_area(address))
            found.push_back(address);
        return true;
    };
    m_addresses.enumerate_dir_rows(keep, street);
    return found;
}

address_finder::rows address_finder::of_street_and_vicinity(std::uint32_t street, const i_filter_spatial& vicinity) {
    std::vector<mapped_address> found = m_addresses.find_dir_addresses_in(vicinity);
    std::erase_if(found, [this](const mapped_address& address) { return !is_in_area(address.row); });
    for (const std::uint32_t address : of_street(street))
        if (const std::uint32_t map_oid = m_points.get(address); map_oid != 0)
            found.push_back({map_oid, address});
    return first_of_each_building(std::move(found));
}

address_finder::rows address_finder::of_area() const {
    return first_of_each_building(m_addresses.find_dir_addresses_in(*m_area));
}

} // namespace VeskData
