#include "data/tables/roads/road_graph_tables.h"

namespace VeskData {

// The rows of an edge ascend by the edge that is left, so the one for any edge (0) comes first.
std::wstring tbl_route_maneuver_desc::query_route_maneuver_desc::description(std::uint32_t from, std::uint32_t to) {
    std::wstring text;
    for (bool found = seek_key(to); found && m_from.value() <= from; found = next()) {
        if (m_from.value() == 0)
            text = m_description.value();
        else if (m_from.value() == from)
            return m_description.value();
    }
    return text;
}

} // namespace VeskData
