#pragma once

#include <string_view>

/// What IDataRow::Type answers, and what IDatabase::Table takes. NamedValues.cpp has their values.
/// scripts/format puts both, with their comments, into plugins/REFERENCE.md.
namespace RowType {

/// An organisation. This table is an `IStableTable` too.
constexpr std::wstring_view kOrg = L"vesk_org";
/// A branch of an organisation. It has no table: an organisation gives its branches.
constexpr std::wstring_view kOrgFil = L"vesk_org_fil";
/// A group of rubrics at the top of the catalogue.
constexpr std::wstring_view kRub1 = L"vesk_rub1";
/// A group of rubrics below one of those.
constexpr std::wstring_view kRub2 = L"vesk_rub2";
/// A rubric, in which organisations are listed.
constexpr std::wstring_view kRub3 = L"vesk_rub3";
/// A city or another settlement.
constexpr std::wstring_view kCity = L"vesk_city";
/// A street.
constexpr std::wstring_view kStreet = L"vesk_street";
/// A house number in a street.
constexpr std::wstring_view kAddress = L"vesk_address";

// Objects on the map. Their rows are `IFeature`s too.

/// A building.
constexpr std::wstring_view kMapBuilding = L"vesk_map_building";
/// The area of a settlement.
constexpr std::wstring_view kMapCity = L"vesk_map_city";
/// A district.
constexpr std::wstring_view kMapDistrict = L"vesk_map_district";
/// A neighbourhood.
constexpr std::wstring_view kMapMicrodistrict = L"vesk_map_microdistrict";
/// A railway station.
constexpr std::wstring_view kMapRailwayStation = L"vesk_map_rwstation";
/// A sight.
constexpr std::wstring_view kMapSight = L"vesk_map_sight";
/// One place at which a bus or another vehicle stops.
constexpr std::wstring_view kMapStationBay = L"vesk_map_stationbay";
/// A street as it is drawn.
constexpr std::wstring_view kMapStreet = L"vesk_map_street";
/// A park, a factory or another place with a name.
constexpr std::wstring_view kMapTerritory = L"vesk_map_territory";
/// A shape of a plug-in's layer, with the layer's number at the end. It has no table.
constexpr std::wstring_view kMapPluginPrefix = L"vesk_map_plugin_";

} // namespace RowType
