#pragma once

#include "data/query/i_filter_spatial.h"
#include "data/storage/srv_idx_impl.h"
#include "data/tables/places/tbl_address_elem.h"

#include <cstdint>
#include <vector>

namespace VeskData {

/// Finds the addresses at which a search looks for branches. It keeps to an area, if it is given one.
class address_finder {
public:
    using rows = std::vector<std::uint32_t>;

    /// The area may be null, and must outlive the finder.
    address_finder(const tbl_address_elem& addresses, const i_filter_spatial* area)
        : m_addresses(addresses), m_area(area), m_points(addresses) {}

    /// No address without a point is inside an area.
    bool is_in_area(std::uint32_t address);

    rows of_building(const srv_idx_impl& map_to_addrelem, std::uint32_t map_oid);
    rows of_street(std::uint32_t street);

    /// Both give all addresses that are on the map, by ascending row. The second needs the area.
    std::vector<mapped_address> of_street_and_vicinity(std::uint32_t street, const i_filter_spatial& vicinity);
    std::vector<mapped_address> of_area() const { return m_addresses.find_dir_addresses_in(*m_area); }

    /// A branch is listed under all addresses of its building, so one of them is enough.
    static rows first_of_each_building(const std::vector<mapped_address>& addresses);

private:
    const tbl_address_elem& m_addresses;
    const i_filter_spatial* m_area;
    tbl_address_elem::query_mapoid m_points;
};

} // namespace VeskData
