#include "data/tables/places/tbl_building.h"

#include "data/storage/table_set.h"
#include "data/tables/indexes.h"

namespace VeskData {

tbl_building::query_building_info::query_building_info(const table_base& buildings)
    : m_post_index(buildings, "post_index"), m_name(buildings, "name", buildings.tables().get<tbl_bld_name>()),
      m_purpose(buildings, "purpose", buildings.tables().get<tbl_bld_purpose>()) {
    if (const auto* index = buildings.tables().get<idx_map_to_building>())
        m_buildings = index->make_cursor();
}

std::uint32_t tbl_building::query_building_info::building_of(std::uint32_t map_oid) {
    return m_buildings && m_buildings->seek(map_oid) ? m_buildings->value : 0;
}

building_information tbl_building::building_info(std::uint32_t map_oid) const {
    query_building_info query(*this);
    const std::uint32_t row = query.building_of(map_oid);
    const wchar_t* post_index = row == 0 ? nullptr : query.post_index(row);
    if (!post_index)
        return {};
    return {post_index, query.name(row), query.purpose(row)};
}

} // namespace VeskData
