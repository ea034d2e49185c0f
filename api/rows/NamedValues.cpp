#include "api/rows/NamedValues.h"

#include "api/rows/QueryTypes.h"
#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"

#include <algorithm>

namespace {

using enum ValueKind;

constexpr NamedValue kRowValues[] = {
    {RowType::kOrg, L"name", Text, "Its name"},
    {RowType::kOrg, L"stable_id", Number, "Stays the same in newer issues of the city; `GetRecordByStableID` finds it"},
    {RowType::kOrg, L"fil_", Object, "Its branches: `vesk_org_fil`"},
    {RowType::kOrg, L"rub_", Object, "Its rubrics: `vesk_rub3`"},

    {RowType::kOrgFil, L"parent", Object, "Its organisation. Keep that row as long as you ask for this"},
    {RowType::kOrgFil, L"addr_", Object, "Its addresses: `vesk_address`"},
    {RowType::kOrgFil, L"addr_feature", Object, "Its building: `vesk_map_building`. Missing when it isn't on the map"},
    {RowType::kOrgFil, L"addr_extinfo", Text, "The office or floor, as HTML. Missing when there is none"},
    {RowType::kOrgFil, L"rub_", Object, "Its rubrics: `vesk_rub3`"},

    {RowType::kRub1, L"name", Text, "Its name"},
    {RowType::kRub1, L"rub2_", Object, "The groups below it: `vesk_rub2`"},

    {RowType::kRub2, L"name", Text, "Its name"},
    {RowType::kRub2, L"parent", Object, "The group above it: `vesk_rub1`"},
    {RowType::kRub2, L"rub3_", Object, "The rubrics in it: `vesk_rub3`"},

    {RowType::kRub3, L"name", Text, "Its name"},
    {RowType::kRub3, L"parent", Object, "The group above it: `vesk_rub2`"},

    {RowType::kCity, L"name", Text, "Its name"},
    {RowType::kCity, L"type_name", Text, "What kind of settlement it is. May be empty"},
    {RowType::kCity, L"type_name_addr", Text, "The same, short, as addresses have it. May be empty"},
    {RowType::kCity, L"feature", Object, "Its area: `vesk_map_city`. Missing when it isn't on the map"},

    {RowType::kStreet, L"name", Text, "Its name"},
    {RowType::kStreet, L"city", Object, "Where it is: `vesk_city`"},
    {RowType::kStreet, L"feature", Object, "The street on the map: `vesk_map_street`. Empty when it isn't there"},

    {RowType::kAddress, L"number", Text, "The house number"},
    {RowType::kAddress, L"street", Object, "Its street: `vesk_street`"},
    {RowType::kAddress, L"feature", Object, "Its building: `vesk_map_building`. Missing when it isn't on the map"},

    {RowType::kMapBuilding, L"name", Text, "Its name. Mostly empty"},
    {RowType::kMapBuilding, L"purpose", Text, "What it is used for"},
    {RowType::kMapBuilding, L"post_index", Text, "The postal code"},
    {RowType::kMapBuilding, L"city", Text, "The city's name"},
    {RowType::kMapBuilding, L"addr_", Object,
     "Its addresses: `vesk_address`. A corner house has two. One that it lacks is an E_FAIL"},
    {RowType::kMapBuilding, L"street_", Text, "The street of each address. `addr_count` counts them"},
    {RowType::kMapBuilding, L"number_", Text, "The house number of each address. `addr_count` counts them"},

    {RowType::kMapCity, L"city", Object, "The settlement: `vesk_city`"},

    {RowType::kMapDistrict, L"name", Text, "Its name"},
    {RowType::kMapDistrict, L"city", Object, "Where it is: `vesk_city`"},

    {RowType::kMapMicrodistrict, L"name", Text, "Its name. May be empty"},

    {RowType::kMapRailwayStation, L"name", Text, "Its name"},
    {RowType::kMapRailwayStation, L"tr_type", Text, "What kind of station it is"},

    {RowType::kMapSight, L"name", Text, "Its name"},
    {RowType::kMapSight, L"info", Text, "What is told of it, as XML (map/ui/info/README.md)"},

    {RowType::kMapStationBay, L"name", Text, "The name of the stop"},
    {RowType::kMapStationBay, L"tr_type", Text, "What kind of stop it is"},

    {RowType::kMapStreet, L"name", Text, "Its name, after the city's where that is another one"},
    {RowType::kMapStreet, L"street", Object, "The street of the directory: `vesk_street`"},

    {RowType::kMapTerritory, L"name", Text, "Its name"},
    {RowType::kMapTerritory, L"alias_", Text, "Its other names"},

    {RowType::kMapPluginPrefix, L"plugin_text", Text, "The `ShapeInfo` of the shape"},
};

constexpr NamedValue kQueryCriteria[] = {
    {QueryType::kMapBuilding, L"city", Text, "Where the house is. The city of the file when it isn't given"},
    {QueryType::kMapBuilding, L"street", Text, "The street, or a part of its name. Needed unless there is a city"},
    {QueryType::kMapBuilding, L"number", Text, "The house number. Needed"},

    {QueryType::kCity, L"city_name_part", Text, "A part of the name. Without it all are found"},

    {QueryType::kStreet, L"street_name_part", Text, "A part of the name. Without it all are found"},
    {QueryType::kStreet, L"city_name", Text, "Only the streets of the city with this name, or a part of it"},
    {QueryType::kStreet, L"city_index", Number, "Only those of this `vesk_city`. Not together with `city_name`"},
    {QueryType::kStreet, L"belong", Text,
     "`map`: only what is drawn; `directory`: only where organisations are; `any`: all"},

    {QueryType::kAddress, L"street_index", Number, "The `vesk_street` whose houses you want. Needed"},
    {QueryType::kAddress, L"number_part", Text, "A part of the house number. Without it all are found"},
    {QueryType::kAddress, L"belong", Text, "As for streets"},

    {QueryType::kSpatial, L"layer", Object, "The `ILayer` that is searched, the city's or a plug-in's. Needed"},
    {QueryType::kSpatial, L"filter", Object, "A map object or an `IShapeFill`: what touches it is found. Needed"},
};

const NamedValue* Find(std::span<const NamedValue> values, std::wstring_view owner, std::wstring_view name) {
    const auto matches = [](std::wstring_view declared, std::wstring_view given) {
        return declared.ends_with(L'_') ? given.starts_with(declared) : given == declared;
    };
    const auto found = std::ranges::find_if(
        values, [&](const NamedValue& value) { return matches(value.owner, owner) && matches(value.name, name); });
    return found == values.end() ? nullptr : &*found;
}

} // namespace

std::span<const NamedValue> RowValues() {
    return kRowValues;
}

std::span<const NamedValue> QueryCriteria() {
    return kQueryCriteria;
}

const NamedValue* FindRowValue(std::wstring_view rowType, std::wstring_view name) {
    return Find(kRowValues, FindPlainPlaces(rowType) ? RowType::kMapTerritory : rowType, name);
}

const NamedValue* FindCriterion(std::wstring_view queryType, std::wstring_view name) {
    return Find(kQueryCriteria, queryType, name);
}
