#include "api/rows/tables/VeskCOMTableAddress.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/RowCount.h"
#include "city/City.h"
#include "data/tables/places/tbl_address_elem.h"
#include "data/tables/places/tbl_city.h"
#include "data/tables/places/tbl_street.h"

using namespace VeskData;

namespace {

std::uint32_t CityShift(City& city) {
    const tbl_city* cities = city.GetDataFile().get_tables().get<tbl_city>();
    return cities && cities->default_city_row() == 0 ? 1 : 0;
}

} // namespace

VeskCOMTableAddress::VeskCOMTableAddress(VeskCOMDatabase& database)
    : m_database(database), m_shift(CityShift(database.GetCity())),
      m_cities(RowCount<tbl_city>(database.GetCity()) + m_shift), m_streets(RowCount<tbl_street>(database.GetCity())),
      m_addresses(RowCount<tbl_address_elem>(database.GetCity())) {}

ComPtr<VeskCOMDataRowCity> VeskCOMTableAddress::GetCity(std::uint32_t number, const std::wstring& name) {
    return m_cities.Get(
        number, [&] { return MakeObject<VeskCOMDataRowCity>(m_database, number, RecordOfCityIndex(number), name); });
}

ComPtr<VeskCOMDataRowStreet> VeskCOMTableAddress::GetStreet(std::uint32_t number) {
    return m_streets.Get(number, [&] { return MakeObject<VeskCOMDataRowStreet>(m_database, number); });
}

ComPtr<VeskCOMDataRowStreet> VeskCOMTableAddress::GetStreetForRecord(const name_in_city& record) {
    const auto street = GetStreet(record.row);
    street->SetRecord(record);
    return street;
}

ComPtr<VeskCOMDataRowAddress> VeskCOMTableAddress::GetAddress(std::uint32_t number, const wchar_t* houseNumber) {
    return m_addresses.Get(number, [&] { return MakeObject<VeskCOMDataRowAddress>(m_database, number, houseNumber); });
}

ComPtr<VeskCOMDataRowAddress> VeskCOMTableAddress::GetAddressForRecord(const address_record& record) {
    const auto address = GetAddress(record.row);
    address->LoadFromRecord(record);
    return address;
}
