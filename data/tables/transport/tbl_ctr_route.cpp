#include "data/tables/transport/tbl_ctr_route.h"

#include "core/Exceptions.h"

namespace VeskData {

const name_in_city& tbl_ctr_route::query_info::info(std::uint32_t row) {
    const std::uint32_t city_row = m_city.at(row);
    return m_record = {row, m_name.at(row), city_row, m_cities.shown_name(city_row)};
}

std::wstring route_display_name(const name_in_city& route) {
    return route.city_name.empty() ? route.name : route.name + L" (" + route.city_name + L")";
}

const byte_string& tbl_tr_type_info::query_tr_type_info::picture(std::uint32_t row) {
    if (!m_picture.seek(row))
        throw Tesvil::exception("invalid index");
    return m_picture.value();
}

std::uint32_t tbl_ad_tr_blocks::query::next_block(std::uint32_t tr_type, std::uint32_t row) {
    const row_range blocks = range(tr_type);
    const std::uint32_t next = row + 1;
    return next >= blocks.first && next - blocks.first < blocks.count ? next : blocks.first;
}

} // namespace VeskData
