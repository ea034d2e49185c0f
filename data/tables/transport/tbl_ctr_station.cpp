#include "data/tables/transport/tbl_ctr_station.h"

namespace VeskData {

const name_in_city& tbl_ctr_station::query_station::full_name(std::uint32_t row) {
    const std::uint32_t city_row = m_cities.has_cities() ? m_city.at(row) : 0;
    return m_record = {row, m_name.at(row), city_row, m_cities.shown_name(city_row)};
}

} // namespace VeskData
