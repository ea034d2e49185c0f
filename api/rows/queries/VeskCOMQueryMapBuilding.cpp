#include "api/rows/queries/VeskCOMQueryMapBuilding.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/features/PlaceFeatures.h"
#include "api/util/ApiCall.h"
#include "city/City.h"
#include "data/tables/places/address_lookup.h"

void VeskCOMQueryMapBuilding::AcceptCriterion(std::wstring_view name, const VARIANT& value) {
    if (name == L"city")
        m_city = BstrView(value.bstrVal);
    else if (name == L"street")
        m_street = BstrView(value.bstrVal);
    else
        m_number = BstrView(value.bstrVal);
}

void VeskCOMQueryMapBuilding::FindRows(VeskCOMDatabase& database) {
    if (m_number.empty() || (m_city.empty() && m_street.empty()))
        RefuseCall(E_FAIL);

    const std::uint32_t address = find_address_row(database.GetCity().GetDataFile(), m_city, m_street, m_number,
                                                   VeskData::name_match::exact_or_part);
    // Not the table's feature, which may have the point of another address of the building.
    if (const auto building = address ? FindBuildingOfAddress(database.GetCity(), address) : std::nullopt)
        AddResult(MakeObject<VeskCOMFeatureMapBuilding>(database, *building));
}
