#include "data/tables/places/tbl_street.h"

#include "data/storage/table_set.h"
#include "data/tables/indexes.h"
#include "data/tables/places/tbl_city.h"

namespace VeskData {

std::uint32_t tbl_street::enumerate_streets(const street_visitor& visit, std::wstring_view name,
                                            std::uint32_t city_row) const {
    return enumerate({}, visit, name, city_row);
}

std::uint32_t tbl_street::enumerate_map_streets(const street_visitor& visit, std::wstring_view name,
                                                std::uint32_t city_row) const {
    return enumerate("is_map", visit, name, city_row);
}

std::uint32_t tbl_street::enumerate_dir_streets(const street_visitor& visit, std::wstring_view name,
                                                std::uint32_t city_row) const {
    return enumerate("is_dir", visit, name, city_row);
}

std::uint32_t tbl_street::enumerate(std::string_view flag_column, const street_visitor& visit, std::wstring_view name,
                                    std::uint32_t city_row) const {
    qit_table_filter scan(*this);
    if (!flag_column.empty())
        scan.add_filter(scan.add_flag(flag_column), srv_filter_flag());
    scan.add_substring_filter("name", name);
    if (city_row != kAnyCity && tables().get<tbl_city>())
        scan.add_filter(scan.add_number("city"), srv_filter_eq_val{city_row});

    place_name_query streets(*this);
    return scan.visit_rows([&] { return visit(streets.get(scan.row())); });
}

name_in_city tbl_street::street_name_of_map_object(std::uint32_t map_oid) const {
    const auto* index = tables().get<idx_map_to_street>();
    const std::uint32_t row = index ? index->first_value(map_oid) : 0;
    return row == 0 ? name_in_city() : place_name_query(*this).get(row);
}

bool tbl_street::has_street_without_city() const {
    return m_has_street_without_city.get([this] {
        qit_table_filter scan(*this);
        scan.add_filter(scan.add_number("city"), srv_filter_eq_val{0});
        return scan.first();
    });
}

} // namespace VeskData
