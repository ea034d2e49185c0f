#include "api/idl/Map.h"
#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableAddress.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Counts.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/RussianCase.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/address_lookup.h"
#include "data/tables/places/tbl_building.h"
#include "data/tables/places/tbl_city.h"
#include "map/ui/actions/RowValues.h"
#include "map/ui/info/BuiltInControllers.h"
#include "map/ui/info/MapInfoControllerBase.h"
#include "map/ui/info/MapInfoDefaultActionsCustomizer.h"
#include "strings/MapInfoText.h"

using namespace VeskCore;
using namespace VeskData;

namespace {

/// Of HTML. The describers give an empty one for what the object lacks.
using Lines = std::vector<std::wstring>;

std::wstring LineWith(UINT text, std::wstring_view placeholder, const std::wstring& value) {
    return value.empty() ? std::wstring() : FillStringResource(text, {{placeholder, HtmlEscape(value)}});
}

bool IsMainCity(VeskCOMDatabase& database, IDataRow& city) {
    const auto* cities = database.GetCity().GetDataFile().get_tables().get<tbl_city>();
    const std::uint32_t record = database.GetAddressTable().RecordOfCityIndex(Ask(&city, &IDataRow::get_Index));
    return cities && cities->default_city_row() == static_cast<std::int32_t>(record);
}

Lines DescribeDistrict(VeskCOMDatabase& database, IDataRow& district) {
    const ComPtr<IDataRow> city = CityOf(district);
    const std::wstring cityName = city && !IsMainCity(database, *city.Get()) ? TextValueOf(*city.Get(), L"name") : L"";

    std::wstring name = TextValueOf(district, L"name");
    if (!cityName.empty())
        name = FillStringResource(MapInfoText::kDistrictInCity, {{L"{city}", cityName}, {L"{name}", name}});
    return {StringResourceWithName(MapInfoText::kDistrict, HtmlEscape(name))};
}

Lines DescribeStop(VeskCOMDatabase&, IDataRow& stop) {
    return {FillStringResource(MapInfoText::kStop, {{L"{station_type}", HtmlEscape(TextValueOf(stop, L"tr_type"))},
                                                    {L"{name}", HtmlEscape(TextValueOf(stop, L"name"))}})};
}

Lines DescribeStreet(VeskCOMDatabase&, IDataRow& street) {
    return {LineWith(MapInfoText::kStreet, L"{name}", TextValueOf(street, L"name"))};
}

Lines DescribeCity(VeskCOMDatabase&, IDataRow& area) {
    const ComPtr<IDataRow> city = CityOf(area);
    if (!city)
        return {};

    std::wstring kind = TextValueOf(*city.Get(), L"type_name");
    if (!kind.empty())
        kind.front() = ToUpperRu(kind.front());
    return {LineWith(MapInfoText::kCityKind, L"{type}", kind) +
            LineWith(MapInfoText::kCityName, L"{name}", TextValueOf(*city.Get(), L"name"))};
}

Lines DescribeTerritory(VeskCOMDatabase&, IDataRow& territory) {
    return {LineWith(MapInfoText::kTerritory, L"{name}", TextValueOf(territory, L"name"))};
}

std::wstring AddressLine(const table_set& tables, std::uint32_t mapObject, const std::wstring& postIndex) {
    std::wstring address = address_text_of_map_object(tables, mapObject, L"<br>", L"<br><t>");
    if (address.empty())
        return {};
    if (!postIndex.empty())
        address = HtmlEscape(postIndex) + L", " + address;
    return FillStringResource(MapInfoText::kBuildingAddress, {{L"{addr}", MapInfoControllerBase::Emphasise(address)}});
}

std::wstring FloorsLine(const table_set& tables, std::uint32_t mapObject) {
    const auto* heights = tables.get<tbl_bld_info>();
    const auto floors = heights ? heights->make_query_info() : nullptr;
    if (!floors || !floors->find(mapObject) || floors->elev_top() == 0)
        return {};
    return FloorRangeText(floors->elev_min(), floors->elev_top(), true);
}

Lines DescribeBuilding(VeskCOMDatabase& database, IDataRow& building) {
    const table_set& tables = database.GetCity().GetDataFile().get_tables();
    const std::uint32_t mapObject = Ask(&building, &IDataRow::get_Index);
    const auto* buildings = tables.get<tbl_building>();
    const building_information facts = buildings ? buildings->building_info(mapObject) : building_information();

    return {LineWith(MapInfoText::kBuildingName, L"{name}", facts.name),
            AddressLine(tables, mapObject, facts.post_index),
            LineWith(MapInfoText::kBuildingPurpose, L"{purpose}", facts.purpose), FloorsLine(tables, mapObject)};
}

/// The row's Index is the object's number in its layer of the map.
using Describer = Lines (*)(VeskCOMDatabase& database, IDataRow& row);

constexpr std::pair<std::wstring_view, Describer> kDescribers[] = {
    {RowType::kMapDistrict, DescribeDistrict}, {RowType::kMapStreet, DescribeStreet},
    {RowType::kMapStationBay, DescribeStop},   {RowType::kMapRailwayStation, DescribeStop},
    {RowType::kMapBuilding, DescribeBuilding}, {RowType::kMapCity, DescribeCity},
};

Describer FindDescriber(IDataRow& row) {
    const std::wstring type = Ask(&row, &IDataRow::get_Type);
    for (const auto& [known, describer] : kDescribers)
        if (type == known)
            return describer;
    return FindPlainPlaces(type) ? DescribeTerritory : nullptr;
}

bool IsShapeOfPlugin(IFeature& feature) {
    return bool(Ask(&feature, &IFeature::get_Layer).As<IPluginShapeLayer>());
}

class MapInfoDefaultController final : public MapInfoControllerBase {
public:
    MapInfoDefaultController(BaseViewThreadContext& context, ComPtr<IUnknown> titleIcon)
        : MapInfoControllerBase(context, kDefaultControllerTag, MapInfoText::kInformation, std::move(titleIcon)) {}

private:
    bool Accepts(IFeature& feature, IDataRow& row) override { return FindDescriber(row) || IsShapeOfPlugin(feature); }

    std::wstring MakeContent(ICalloutTab&, IFeature& feature, MapInfoContentWriter& writer) override {
        const ComPtr<IDataRow> row = RowOf(feature);
        const Describer describe = FindDescriber(*row.Get());
        if (!describe) {
            if (!IsShapeOfPlugin(feature))
                throw Tesvil::exception("Fill without check?!");
            return TextValueOf(*row.Get(), L"plugin_text");
        }

        for (const std::wstring& line : describe(GetDatabase(), *row.Get()))
            if (!line.empty())
                writer.AppendItem(line);
        return writer.GetText();
    }
};

} // namespace

ComPtr<IMapInfoController> CreateMapInfoDefaultController(BaseViewThreadContext& context, ComPtr<IUnknown> titleIcon) {
    const auto controller = MakeObject<MapInfoDefaultController>(context, std::move(titleIcon));
    controller->RegisterBuiltInCustomizer(CreateMapInfoDefaultActionsCustomizer(context));
    return controller;
}
