#include "api/rows/tables/MapTables.h"

#include "api/rows/VeskCOMDatabase.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/place_dictionaries.h"
#include "map/engine/data/JQDBTable.h"
#include "map/engine/project/JQMapProjectImpl.h"

namespace {

std::uint32_t CountObjects(City& city, std::string_view layerTag) {
    jqMap::jqcmp::JQDBTable* table = city.GetMapProject().GetDatabase().FindTable(layerTag);
    if (!table)
        throw std::runtime_error("required layer is absent");
    table->Open();
    return table->GetRecordCount();
}

} // namespace

VeskCOMTableMapBase::VeskCOMTableMapBase(VeskCOMDatabase& database, std::string_view layerTag)
    : m_database(database), m_features(CountObjects(database.GetCity(), layerTag)) {
    if (const jqMap::IJQMapLayer* layer = database.GetCity().GetMapProject().GetLayerByName(layerTag))
        m_layerId = layer->GetId();
}

ComPtr<VeskCOMFeature> VeskCOMTableMapBase::GetFeature(std::uint32_t number) {
    return m_features.Get(number, [&] { return CreateFeature(number); });
}

ComPtr<VeskCOMFeature> VeskCOMTableMapBuilding::GetBuildingWithPoint(const BuildingPlace& place) {
    return m_features.Get(place.objectId, [&] { return MakeObject<VeskCOMFeatureMapBuilding>(m_database, place); });
}

ComPtr<VeskCOMFeature> VeskCOMTableMapBuilding::CreateFeature(std::uint32_t number) {
    return MakeObject<VeskCOMFeatureMapBuilding>(m_database, BuildingPlace{number, {}});
}

VeskCOMTableMapMicrodistrict::VeskCOMTableMapMicrodistrict(VeskCOMDatabase& database)
    : VeskCOMTableMapBase(database, MapView::m_cstrLayNameEstate) {
    const auto keepName = [this](std::uint32_t, const wchar_t* name, std::uint32_t mapObject) {
        m_names[mapObject] = name;
        return true;
    };
    if (const auto* table =
            database.GetCity().GetDataFile().get_tables().get<VeskData::srv_map_dictionary_impl>("larial"))
        table->enumerate_map_names(keepName);
}

ComPtr<VeskCOMFeature> VeskCOMTableMapMicrodistrict::CreateFeature(std::uint32_t number) {
    return MakeObject<VeskCOMFeatureMapMicrodistrict>(m_database, number, m_layerId, m_names[number]);
}
