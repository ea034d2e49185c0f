#pragma once

#include <string>
#include <string_view>

/// The names of the criteria that the program's own directories understand. Those that end in "idx" hold a row.
struct SearchKeywords {
    static constexpr const wchar_t* searchkwd_initial_ = L"vesk_initial";
    static constexpr const wchar_t* searchkwd_name_ = L"vesk_name";
    static constexpr const wchar_t* searchkwd_phone_ = L"vesk_phone";
    static constexpr const wchar_t* searchkwd_eaddr_ = L"vesk_eaddr";
    /// An ISpatialFilter.
    static constexpr const wchar_t* searchkwd_spatial_ = L"vesk_spatial";
    static constexpr const wchar_t* searchkwd_org_advertisers_ = L"vesk_org_advertisers";
    static constexpr const wchar_t* searchkwd_org_id_ = L"vesk_org_idx";
    static constexpr const wchar_t* searchkwd_rub_id_ = L"vesk_rub:idx";
    static constexpr const wchar_t* searchkwd_rub_name_ = L"vesk_rub:name";
    static constexpr const wchar_t* searchkwd_rub_start_theme_ = L"vesk_rub:start_theme";
    static constexpr const wchar_t* searchkwd_district_id_ = L"vesk_district:idx";
    static constexpr const wchar_t* searchkwd_microdistrict_id_ = L"vesk_microdistrict:idx";
    static constexpr const wchar_t* searchkwd_territory_id_ = L"vesk_terr:idx";
    static constexpr const wchar_t* searchkwd_sight_id_ = L"vesk_sight:idx";
    static constexpr const wchar_t* searchkwd_road_name_id_ = L"vesk_road_name:idx";
    static constexpr const wchar_t* searchkwd_route_id_ = L"vesk_route:idx";
    static constexpr const wchar_t* searchkwd_city_id_ = L"vesk_city:idx";
    static constexpr const wchar_t* searchkwd_station_id_ = L"vesk_station:idx";
    static constexpr const wchar_t* searchkwd_station_name_ = L"vesk_station:name";
    /// The map hash of one stop of a station.
    static constexpr const wchar_t* searchkwd_station_bay_hash_ = L"vesk_station:bay_hash";
    static constexpr const wchar_t* searchkwd_addr_id_ = L"vesk_addr:idx";
    /// A building's object on the map.
    static constexpr const wchar_t* searchkwd_addr_map_id_ = L"vesk_addr:mapidx";
    static constexpr const wchar_t* searchkwd_addr_street_id_ = L"vesk_addr:street:idx";

    /// A transport type of RouteStopList, and for a car an IRouteSettingsPriv.
    static constexpr const wchar_t* searchkwd_vehicle_type_ = L"vesk_vehicle_type";
    static constexpr const wchar_t* searchkwd_routing_settings_ = L"vesk_routing_settings";
    static constexpr const wchar_t* searchkwd_middle_stops_count_ = L"vesk_middle_stops_count";
    /// For MakeCriterionKey: the prefixes of a route's points, of which the middle ones are numbered, and their fields.
    static constexpr const wchar_t* searchkwd_start_stop_ = L"vesk_start_stop";
    static constexpr const wchar_t* searchkwd_middle_stop_ = L"vesk_middle_stop";
    static constexpr const wchar_t* searchkwd_end_stop_ = L"vesk_end_stop";
    static constexpr const wchar_t* searchkwd_stop_point_ = L"point";
    static constexpr const wchar_t* searchkwd_stop_feature_ = L"feature";
    static constexpr const wchar_t* searchkwd_stop_name_ = L"name";
    static constexpr const wchar_t* searchkwd_stop_title_ = L"title";
    static constexpr const wchar_t* searchkwd_stop_station_id_ = L"station_id";
    static constexpr const wchar_t* searchkwd_stop_id_ = L"stop_id";
};

/// The prefix, the index unless it is -1, a colon and the field.
std::wstring MakeCriterionKey(std::wstring_view prefix, int index, std::wstring_view field);
