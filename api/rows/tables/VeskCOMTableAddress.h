#pragma once

#include "api/rows/rows/AddressRows.h"
#include "api/rows/tables/LiveRows.h"

class VeskCOMDatabase;

/// The rows of cities, streets and addresses. Each getter throws "invalid index" for a number that the table lacks.
///
/// When the city table has no record for the data file's own city, that city is number 1 and the records follow it.
class VeskCOMTableAddress {
public:
    explicit VeskCOMTableAddress(VeskCOMDatabase& database);

    std::uint32_t CityCount() const { return m_cities.Count(); }
    std::uint32_t StreetCount() const { return m_streets.Count(); }
    std::uint32_t AddressCount() const { return m_addresses.Count(); }

    std::uint32_t CityIndexOfRecord(std::uint32_t record) const { return record + m_shift; }
    std::uint32_t RecordOfCityIndex(std::uint32_t number) const { return number - m_shift; }

    // What the caller already knows, a new row need not read.

    ComPtr<VeskCOMDataRowCity> GetCity(std::uint32_t number, const std::wstring& name = {});
    ComPtr<VeskCOMDataRowStreet> GetStreet(std::uint32_t number);
    ComPtr<VeskCOMDataRowStreet> GetStreetForRecord(const VeskData::name_in_city& record);
    ComPtr<VeskCOMDataRowAddress> GetAddress(std::uint32_t number, const wchar_t* houseNumber = nullptr);
    ComPtr<VeskCOMDataRowAddress> GetAddressForRecord(const VeskData::address_record& record);

private:
    VeskCOMDatabase& m_database;
    const std::uint32_t m_shift;
    LiveRows<VeskCOMDataRowCity> m_cities;
    LiveRows<VeskCOMDataRowStreet> m_streets;
    LiveRows<VeskCOMDataRowAddress> m_addresses;
};
