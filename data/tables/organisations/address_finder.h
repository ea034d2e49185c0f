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

    /// Both give only the first address of each building, since a branch is listed under all of them.
    rows of_street_and_vicinity(std::uint32_t street, const i_filter_spatial& vicinity);
    /// Needs the area.
    rows of_area() const;

private:
    const tbl_address_elem& m_addresses;
    const i_filter_spatial* m_area;
    tbl_address_elem::query_mapoid m_points;
};

} // namespace VeskData
