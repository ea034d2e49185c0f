#pragma once

#include "data/tables/places/tbl_address_elem.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

/// From the names of places to their rows, in any letter case, and from addresses to a line of HTML.
namespace VeskData {

class vesk_data_file;

enum class name_match {
    exact,
    exact_or_part, ///< Failing an exact name, the first that contains the text.
};

/// -1 when there is no such city. An empty name means the default city (tbl_city::default_city_row), and the file's
/// own name gives 0 when streets without a city stand for it.
std::int32_t find_city_row(vesk_data_file& file, std::wstring_view city, name_match match = name_match::exact);

/// Only streets and addresses on the map are found; 0 when there is none.
std::uint32_t find_street_row(vesk_data_file& file, std::wstring_view city, std::wstring_view street,
                              name_match match = name_match::exact);
std::uint32_t find_building_row(const table_set& tables, std::uint32_t street_row, std::wstring_view building,
                                name_match match = name_match::exact);
std::uint32_t find_address_row(vesk_data_file& file, std::wstring_view city, std::wstring_view street,
                               std::wstring_view building, name_match match = name_match::exact);

/// "street,&nbsp;building".
std::wstring address_element_text(const address_record& address);

/// The addresses one after another, led by the first one's city if that is shown; `last_separator`, if given, then
/// stands between them in place of `separator`. With a null separator only the first address is written.
std::wstring join_address_texts(std::span<const address_record> addresses, const wchar_t* separator,
                                const wchar_t* last_separator = nullptr);

/// The same for the addresses of a building. Map object 0 is the caller's error and throws.
std::wstring address_text_of_map_object(const table_set& tables, std::uint32_t map_oid, const wchar_t* separator,
                                        const wchar_t* last_separator = nullptr);

} // namespace VeskData
