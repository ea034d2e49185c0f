#include "data/tables/places/place_dictionaries.h"

#include "data/storage/table_set.h"

namespace VeskData {

tbl_sight::query_sight_type::query_sight_type(const table_base& sights)
    : m_type(sights, "type", sights.tables().get<tbl_sight_type>()) {}

} // namespace VeskData
