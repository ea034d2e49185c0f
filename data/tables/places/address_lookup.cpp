#include "data/tables/places/address_lookup.h"

#include "core/text/Escaping.h"
#include "core/text/RussianCase.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"

#include <stdexcept>

namespace VeskData {
namespace {

constexpr std::int32_t kNoCity = -1;

/// Is shown the names that contain the wanted one, and stops the enumeration at the first that is just that.
struct first_with_name {
    bool operator()(std::uint32_t row, std::wstring_view name) const {
        const bool is_exact = EqualNoCase(name, wanted);
        if (is_exact || (found_row == 0 && match == name_match::exact_or_part))
            found_row = row;
        return !is_exact;
    }

    std::wstring_view wanted;
    name_match match;
    std::uint32_t& found_row;
};

} // namespace

std::int32_t find_city_row(vesk_data_file& file, std::wstring_view city, name_match match) {
    const tbl_city* cities = file.get_tables().get<tbl_city>();
    if (!cities)
        return city.empty() ? 0 : kNoCity;
    if (city.empty())
        return cities->default_city_row();
    if (cities->default_city_row() == 0 && EqualNoCase(city, file.get_header().name))
        return 0;
    std::uint32_t row = 0;
    cities->enumerate_names(first_with_name{city, match, row}, city);
    return row == 0 ? kNoCity : static_cast<std::int32_t>(row);
}

std::uint32_t find_street_row(vesk_data_file& file, std::wstring_view city, std::wstring_view street,
                              name_match match) {
    const std::int32_t city_row = find_city_row(file, city, match);
    const tbl_street* streets = file.get_tables().get<tbl_street>();
    if (city_row < 0 || !streets)
        return 0;
    // The streets of the default city are those that are shown without a city.
    const bool in_default_city = city_row == find_city_row(file, {});
    std::uint32_t row = 0;
    const auto visit = [&](const name_in_city& found) {
        const bool is_elsewhere = in_default_city && !found.city_name.empty();
        return is_elsewhere || first_with_name{street, match, row}(found.row, found.name);
    };
    streets->enumerate_map_streets(visit, street, in_default_city ? tbl_street::kAnyCity : city_row);
    return row;
}

std::uint32_t find_building_row(const table_set& tables, std::uint32_t street_row, std::wstring_view building,
                                name_match match) {
    std::uint32_t row = 0;
    if (const auto* addresses = tables.get<tbl_address_elem>())
        addresses->enumerate_map_addresses(first_with_name{building, match, row}, street_row, building);
    return row;
}

std::uint32_t find_address_row(vesk_data_file& file, std::wstring_view city, std::wstring_view street,
                               std::wstring_view building, name_match match) {
    const std::uint32_t street_row = find_street_row(file, city, street, match);
    return street_row == 0 ? 0 : find_building_row(file.get_tables(), street_row, building, match);
}

std::wstring address_element_text(const address_record& address) {
    const bool has_both = !address.street.name.empty() && !address.building.empty();
    return HtmlEscape(address.street.name) + (has_both ? L",&nbsp;" : L"") + HtmlEscape(address.building);
}

std::wstring join_address_texts(std::span<const address_record> addresses, const wchar_t* separator,
                                const wchar_t* last_separator) {
    if (addresses.empty())
        return {};
    std::wstring text = address_element_text(addresses.front());
    const name_in_city& street = addresses.front().street;
    if (!street.city_name.empty() && street.city_name != street.name) {
        text = HtmlEscape(street.city_name) + (text.empty() ? L"" : L", ") + text;
        separator = last_separator ? last_separator : separator;
    }
    if (!separator)
        return text;
    for (const address_record& address : addresses.subspan(1))
        text.append(text.empty() ? L"" : separator).append(address_element_text(address));
    return text;
}

std::wstring address_text_of_map_object(const table_set& tables, std::uint32_t map_oid, const wchar_t* separator,
                                        const wchar_t* last_separator) {
    if (map_oid == 0)
        throw std::runtime_error("");
    const auto* addresses = tables.get<tbl_address_elem>();
    return addresses ? join_address_texts(addresses->find_addresses(map_oid), separator, last_separator) : L"";
}

} // namespace VeskData
