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
};

/// The prefix, the index unless it is -1, a colon and the field.
std::wstring MakeCriterionKey(std::wstring_view prefix, int index, std::wstring_view field);
