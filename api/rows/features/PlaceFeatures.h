#pragma once

#include "api/rows/features/BuildingPlace.h"
#include "api/rows/features/VeskCOMFeature.h"
#include "data/tables/places/tbl_address_elem.h"

/// Nothing for an address that is not on the map.
std::optional<BuildingPlace> FindBuildingOfAddress(BaseViewThreadContext& context, std::uint32_t address);

/// "name", "purpose", "post_index" and "city" are texts. For each of its "addr_count" addresses it has the row "addr_N"
/// and the texts "street_N" and "number_N"; an "addr_" that it lacks is an error.
class VeskCOMFeatureMapBuilding final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapBuilding(BaseViewThreadContext& context, const BuildingPlace& place);

private:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;
    bool LoadValue(const std::wstring& name) override;
    bool LoadBuildingRecord();
    void LoadAddresses();

    std::vector<VeskData::address_record> m_addresses;
    bool m_recordLoaded = false;
    bool m_addressesLoaded = false;
};

/// "city" is its row, or a null object.
class VeskCOMFeatureMapCity final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapCity(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;
};

/// "name" has the city before it where that is shown; "street" is its row, or a null object.
class VeskCOMFeatureMapStreet final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapStreet(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);

private:
    HRESULT LookupValue(const std::wstring& name, VARIANT& value) override;
    bool LoadValue(const std::wstring& name) override;

    bool m_nameLoaded = false;
};
