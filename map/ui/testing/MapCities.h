#pragma once

#include "app/view/BaseViewThreadContext.h"
#include "core/registry/SettingsKeys.h"
#include "core/text/Utf8.h"
#include "data/testing/TestCity.h"
#include "map/view/testing/TestMap.h"
#include "search/writer/CityDictionary.h"
#include "testing/TestFiles.h"

// All inline, so that the tests of the folders above can use it too.
namespace Testing {

/// A city with no tables but the given ones, named like its file, which lies in the scratch folder.
inline std::filesystem::path WriteCity(const std::string& name,
                                       std::vector<std::uint8_t> map = jqMap::TestMap().Write(),
                                       VeskData::table_set_content tables = {}) {
    constexpr double kIssued = 41000;
    VeskData::data_file_content content{.header = {.bd = kIssued, .name = Utf8ToWide(name)}};
    content.tables = std::move(tables);
    content.parts[std::string(VeskData::kMapPart)] = std::move(map);
    content.aligned_data = UniSearch::Dictionary::CompileCityDictionary(content.tables);
    return WriteScratchFile(name, Tesvil::as_text(encode_data_file(content)));
}

/// The house with that number on the map has the second address, in "Тихая улица".
inline VeskData::table_set_content HouseWithoutANumber(std::uint32_t mapObject) {
    VeskData::table_set_content tables;
    const std::uint32_t city = tables.table("city").add_row({{"name", L"Другой город"}, {"default_city", 1}});
    const std::uint32_t street = tables.table("street").add_row({{"name", L"Тихая улица"}, {"city", city}});
    tables.table("address_elem").add_row({{"street", street}, {"building", L"1"}});
    const std::uint32_t address = tables.table("address_elem").add_row({{"street", street}, {"map_oid", mapObject}});
    tables.index("map_to_addrelem").add(mapObject, address);
    return tables;
}

/// With the frame in the state in which the application would show it.
inline std::unique_ptr<BaseViewThreadContext> OpenCity(const std::filesystem::path& file) {
    auto city = std::make_unique<BaseViewThreadContext>(Utf8ToWide(file.string()));
    city->OpenView();
    city->ShowFrame();
    return city;
}

/// As if the user had left the city's map there.
inline void StoreExtent(const std::wstring& cityName, const jqMap::GeoRect& extent) {
    const auto key = VeskCommon::OpenSettingsKeyWrite(cityName + L"\\map");
    key->SetDword(L"MapXMin", extent.x1);
    key->SetDword(L"MapXMax", extent.x2);
    key->SetDword(L"MapYMin", extent.y1);
    key->SetDword(L"MapYMax", extent.y2);
}

} // namespace Testing
