#pragma once

#include <string_view>

/// What IDataRow::Type answers, and what IDatabase::Table takes. Branches and working times have no table.
namespace RowType {

constexpr std::wstring_view kRub1 = L"vesk_rub1";
constexpr std::wstring_view kRub2 = L"vesk_rub2";
constexpr std::wstring_view kRub3 = L"vesk_rub3";
constexpr std::wstring_view kOrg = L"vesk_org";
constexpr std::wstring_view kOrgFil = L"vesk_org_fil";
constexpr std::wstring_view kWorkTime = L"vesk_wrk_time";
constexpr std::wstring_view kCity = L"vesk_city";
constexpr std::wstring_view kStreet = L"vesk_street";
constexpr std::wstring_view kAddress = L"vesk_address";

constexpr std::wstring_view kMapBuilding = L"vesk_map_building";
constexpr std::wstring_view kMapCity = L"vesk_map_city";
constexpr std::wstring_view kMapDistrict = L"vesk_map_district";
constexpr std::wstring_view kMapMicrodistrict = L"vesk_map_microdistrict";
constexpr std::wstring_view kMapRailwayStation = L"vesk_map_rwstation";
constexpr std::wstring_view kMapSight = L"vesk_map_sight";
constexpr std::wstring_view kMapStationBay = L"vesk_map_stationbay";
constexpr std::wstring_view kMapStreet = L"vesk_map_street";
constexpr std::wstring_view kMapTerritory = L"vesk_map_territory";
/// With the number of a plug-in's layer after it.
constexpr std::wstring_view kMapPluginPrefix = L"vesk_map_plugin_";

} // namespace RowType
