#include "api/rows/queries/AddressQueries.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "core/text/RussianCase.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/address_lookup.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"

using namespace VeskData;

namespace {

constexpr std::wstring_view kCityName = L"city_name";
constexpr std::wstring_view kCityIndex = L"city_index";

// Both in the order of BelongMode.
constexpr std::array kStreetEnumerations = {&tbl_street::enumerate_streets, &tbl_street::enumerate_map_streets,
                                            &tbl_street::enumerate_dir_streets};
constexpr std::array kAddressEnumerations = {&tbl_address_elem::enumerate_addresses,
                                             &tbl_address_elem::enumerate_map_addresses,
                                             &tbl_address_elem::enumerate_dir_addresses};

VeskCOMTableAddress& RowsOf(VeskCOMDatabase& database) {
    return database.GetAddressTable();
}

std::wstring ReadText(const VARIANT& value) {
    return std::wstring(BstrView(value.bstrVal));
}

std::uint32_t ReadIndex(const VARIANT& value, std::uint32_t count) {
    const LONG number = Variant(value).As(VT_I4).lVal;
    RequireArgument(number >= 1 && static_cast<std::uint32_t>(number) <= count);
    return number;
}

BelongMode ReadBelongMode(const VARIANT& value) {
    const std::wstring mode = ReadText(value);
    RequireArgument(mode == L"any" || mode == L"map" || mode == L"directory");
    return mode == L"any" ? BelongMode::Any : mode == L"map" ? BelongMode::Map : BelongMode::Directory;
}

} // namespace

void VeskCOMQueryCity::AcceptCriterion(std::wstring_view, const VARIANT& value) {
    m_namePart = ReadText(value);
}

void VeskCOMQueryCity::FindRows(VeskCOMDatabase& database) {
    const auto* cities = database.GetCity().GetDataFile().get_tables().get<tbl_city>();
    if (!cities)
        return;

    VeskCOMTableAddress& rows = RowsOf(database);
    const std::wstring& ownName = database.GetCity().GetDataFile().get_header().name;
    if (const std::uint32_t ownIndex = rows.CityIndexOfRecord(0); ownIndex && FindNoCase(ownName, m_namePart) >= 0)
        AddResult(rows.GetCity(ownIndex, ownName));

    const auto add = [&](std::uint32_t record, const wchar_t*) {
        AddResult(rows.GetCity(rows.CityIndexOfRecord(record)));
        return true;
    };
    cities->enumerate_names(add, m_namePart);
}

void VeskCOMQueryStreet::AcceptCriterion(std::wstring_view name, const VARIANT& value) {
    if ((name == kCityName && Find(kCityIndex)) || (name == kCityIndex && Find(kCityName)))
        RefuseCall(E_FAIL);

    if (name == L"street_name_part")
        m_namePart = ReadText(value);
    else if (name == kCityName)
        m_cityName = ReadText(value);
    else if (name == kCityIndex)
        m_cityIndex = ReadIndex(value, RowsOf(GetDatabase()).CityCount());
    else
        m_belong = ReadBelongMode(value);
}

void VeskCOMQueryStreet::FindRows(VeskCOMDatabase& database) {
    vesk_data_file& file = database.GetCity().GetDataFile();
    VeskCOMTableAddress& rows = RowsOf(database);
    const auto* streets = file.get_tables().get<tbl_street>();
    const std::int32_t named = m_cityName.empty() ? 0 : find_city_row(file, m_cityName, name_match::exact_or_part);
    if (!streets || named < 0)
        return;

    const std::uint32_t index = m_cityName.empty() ? m_cityIndex : rows.CityIndexOfRecord(named);
    const std::uint32_t city = index ? rows.RecordOfCityIndex(index) : tbl_street::kAnyCity;
    // The streets of the file's own city are those that are shown without a city.
    const bool inOwnCity = index && static_cast<std::int32_t>(city) == find_city_row(file, {});
    const auto add = [&](const name_in_city& street) {
        if (!inOwnCity || street.city_name.empty() || EqualNoCase(street.city_name, street.name))
            AddResult(rows.GetStreetForRecord(street));
        return true;
    };
    std::invoke(kStreetEnumerations[static_cast<int>(m_belong)], streets, add, m_namePart,
                inOwnCity ? tbl_street::kAnyCity : city);
}

void VeskCOMQueryAddress::AcceptCriterion(std::wstring_view name, const VARIANT& value) {
    if (name == L"number_part")
        m_numberPart = ReadText(value);
    else if (name == L"street_index")
        m_streetIndex = ReadIndex(value, RowsOf(GetDatabase()).StreetCount());
    else
        m_belong = ReadBelongMode(value);
}

void VeskCOMQueryAddress::FindRows(VeskCOMDatabase& database) {
    if (m_streetIndex == 0)
        RefuseCall(E_FAIL);

    const auto add = [&](std::uint32_t address, const wchar_t* number) {
        AddResult(RowsOf(database).GetAddress(address, number));
        return true;
    };
    if (const auto* addresses = database.GetCity().GetDataFile().get_tables().get<tbl_address_elem>())
        std::invoke(kAddressEnumerations[static_cast<int>(m_belong)], addresses, add, m_streetIndex, m_numberPart);
}
