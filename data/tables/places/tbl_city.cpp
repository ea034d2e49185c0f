#include "data/tables/places/tbl_city.h"

#include "data/storage/table_set.h"
#include "data/tables/places/tbl_street.h"

namespace VeskData {

bool tbl_city::has_default_city() const {
    return m_has_default_city.get([this]() -> bool { return flag_reader(*this, "default_city").at(kFirstRow); });
}

std::int32_t tbl_city::default_city_row() const {
    return m_default_city_row.get([this] {
        const tbl_street* streets = tables().get<tbl_street>();
        if (streets && streets->has_street_without_city())
            return 0;
        return has_default_city() ? 1 : -1;
    });
}

} // namespace VeskData
