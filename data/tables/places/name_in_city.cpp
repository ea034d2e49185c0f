#include "data/tables/places/name_in_city.h"

#include "core/text/RussianCase.h"
#include "data/storage/table_set.h"
#include "data/tables/places/tbl_city.h"

namespace VeskData {

std::wstring name_in_city::full_name() const {
    if (city_name.empty())
        return name;
    return name.empty() ? city_name : city_name + L", " + name;
}

city_naming::city_naming(const table_set& tables) {
    if (const tbl_city* cities = tables.get<tbl_city>()) {
        m_names = cities->open_query_cached();
        m_default_row = cities->default_city_row();
    }
}

const std::wstring& city_naming::shown_name(std::uint32_t city_row) {
    return has_cities() && city_row != m_default_row ? m_names->get(city_row) : empty_text();
}

const name_in_city& place_name_query::get(std::uint32_t row) {
    if (!m_name.seek(row))
        return m_record = {};
    m_record.row = row;
    m_record.name = m_name.value();
    m_record.city_row = m_cities.has_cities() ? m_city.at(row) : 0;
    const std::wstring& city_name = m_cities.shown_name(m_record.city_row);
    m_record.city_name = EqualNoCase(city_name, m_record.name) ? empty_text() : city_name;
    return m_record;
}

} // namespace VeskData
