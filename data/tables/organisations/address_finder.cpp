#include "data/tables/organisations/address_finder.h"

#include <algorithm>
#include <memory_resource>
#include <unordered_set>

namespace VeskData {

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

std::vector<mapped_address> address_finder::of_street_and_vicinity(std::uint32_t street,
                                                                   const i_filter_spatial& vicinity) {
    std::vector<mapped_address> found = m_addresses.find_dir_addresses_in(vicinity);
    if (m_area)
        std::erase_if(found, [this](const mapped_address& address) { return !m_area->contains(address.x, address.y); });
    for (const std::uint32_t row : of_street(street))
        if (const mapped_address address = m_points.locate(row); address.map_oid != 0)
            found.push_back(address);
    std::ranges::sort(found, {}, &mapped_address::row);
    return found;
}

address_finder::rows address_finder::first_of_each_building(const std::vector<mapped_address>& addresses) {
    std::pmr::monotonic_buffer_resource memory;
    std::pmr::unordered_set<std::uint32_t> buildings(addresses.size(), &memory);
    rows firsts;
    firsts.reserve(addresses.size());
    for (const mapped_address& address : addresses)
        if (buildings.insert(address.map_oid).second)
            firsts.push_back(address.row);
    return firsts;
}

} // namespace VeskData
