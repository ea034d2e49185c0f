#pragma once

#include "api/rows/features/BuildingPlace.h"
#include "api/rows/features/VeskCOMFeature.h"
#include "data/tables/places/tbl_address_elem.h"

class VeskCOMDatabase;
class City;

/// Nothing for an address that is not on the map.
std::optional<BuildingPlace> FindBuildingOfAddress(City& city, std::uint32_t address);

/// An "addr_" that it lacks is an error.
class VeskCOMFeatureMapBuilding final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapBuilding(VeskCOMDatabase& database, const BuildingPlace& place);

private:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;
    bool LoadValue(const std::wstring& name) override;
    bool LoadBuildingRecord();
    void LoadAddresses();

    std::vector<VeskData::address_record> m_addresses;
    bool m_recordLoaded = false;
    bool m_addressesLoaded = false;
};

class VeskCOMFeatureMapCity final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapCity(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;
};

class VeskCOMFeatureMapStreet final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapStreet(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);

private:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;
    bool LoadValue(const std::wstring& name) override;

    bool m_nameLoaded = false;
};
