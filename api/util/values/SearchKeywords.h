#pragma once

#include <string>
#include <string_view>

/// The criteria that the program's own directories understand. scripts/format puts them, with their comments, into
/// plugins/REFERENCE.md.
struct SearchKeywords {
    // Criteria of a search. Each directory answers when it understands all that are given.

    /// A text, as typed into "Что": organisations, places and routes with such a name
    static constexpr const wchar_t* searchkwd_name_ = L"vesk_name";
    /// Organisations whose phone number has these digits
    static constexpr const wchar_t* searchkwd_phone_ = L"vesk_phone";
    /// Organisations with this web or mail address, or a part of it
    static constexpr const wchar_t* searchkwd_eaddr_ = L"vesk_eaddr";
    /// `true`: only organisations that advertise
    static constexpr const wchar_t* searchkwd_org_advertisers_ = L"vesk_org_advertisers";
    /// An `ISpatialFilter`, of yours too: organisations in the area that it lets through
    static constexpr const wchar_t* searchkwd_spatial_ = L"vesk_spatial";
    /// `true`: no search, but what the pages show at first
    static constexpr const wchar_t* searchkwd_initial_ = L"vesk_initial";

    // Places and more, by number: the `Index` of a row. No table has those of "the city file"; `vesk_spatial` finds
    // what lies in an area instead.

    /// One organisation: `vesk_org`
    static constexpr const wchar_t* searchkwd_org_id_ = L"vesk_org_idx";
    /// The organisations of a rubric: `vesk_rub3`
    static constexpr const wchar_t* searchkwd_rub_id_ = L"vesk_rub:idx";
    /// The rubric's name, for whoever shows the criteria. Only beside `vesk_rub:idx`
    static constexpr const wchar_t* searchkwd_rub_name_ = L"vesk_rub:name";
    /// `true`: the rubric was chosen on the start page. Only beside `vesk_rub:idx`
    static constexpr const wchar_t* searchkwd_rub_start_theme_ = L"vesk_rub:start_theme";
    /// In a settlement, by its row in the city file
    static constexpr const wchar_t* searchkwd_city_id_ = L"vesk_city:idx";
    /// In a district, by its row in the city file
    static constexpr const wchar_t* searchkwd_district_id_ = L"vesk_district:idx";
    /// In a neighbourhood, by its row in the city file
    static constexpr const wchar_t* searchkwd_microdistrict_id_ = L"vesk_microdistrict:idx";
    /// In a park, a factory or the like, by its row in the city file
    static constexpr const wchar_t* searchkwd_territory_id_ = L"vesk_terr:idx";
    /// In a street: `vesk_street`
    static constexpr const wchar_t* searchkwd_addr_street_id_ = L"vesk_addr:street:idx";
    /// At an address: `vesk_address`
    static constexpr const wchar_t* searchkwd_addr_id_ = L"vesk_addr:idx";
    /// In a building: `vesk_map_building`
    static constexpr const wchar_t* searchkwd_addr_map_id_ = L"vesk_addr:mapidx";
    /// Near a sight, by its row in the city file
    static constexpr const wchar_t* searchkwd_sight_id_ = L"vesk_sight:idx";
    /// Near a road outside towns, by its row in the city file
    static constexpr const wchar_t* searchkwd_road_name_id_ = L"vesk_road_name:idx";
    /// A route of public transport, by its row in the city file
    static constexpr const wchar_t* searchkwd_route_id_ = L"vesk_route:idx";
    /// Near a station or stop, by its row in the city file, and the routes that call there
    static constexpr const wchar_t* searchkwd_station_id_ = L"vesk_station:idx";
    /// The station's name. With it, only the routes are found
    static constexpr const wchar_t* searchkwd_station_name_ = L"vesk_station:name";
    /// The routes that call at one stop of a station, by the hash of its map object
    static constexpr const wchar_t* searchkwd_station_bay_hash_ = L"vesk_station:bay_hash";

    // Criteria of a way from one place to another.

    /// `transport` for public transport, else the code of a kind of car
    static constexpr const wchar_t* searchkwd_vehicle_type_ = L"vesk_vehicle_type";
    /// The program's own object with the settings for a car
    static constexpr const wchar_t* searchkwd_routing_settings_ = L"vesk_routing_settings";
    /// How many places a car visits on the way
    static constexpr const wchar_t* searchkwd_middle_stops_count_ = L"vesk_middle_stops_count";
    /// Where it begins. A colon and a field follow: `vesk_start_stop:point`
    static constexpr const wchar_t* searchkwd_start_stop_ = L"vesk_start_stop";
    /// A place on the way, counted from 0: `vesk_middle_stop0:point`
    static constexpr const wchar_t* searchkwd_middle_stop_ = L"vesk_middle_stop";
    /// Where it ends: `vesk_end_stop:point`
    static constexpr const wchar_t* searchkwd_end_stop_ = L"vesk_end_stop";

    // The fields of such a place.

    /// An `IMapPoint`. Needed
    static constexpr const wchar_t* searchkwd_stop_point_ = L"point";
    /// The map object there, if any
    static constexpr const wchar_t* searchkwd_stop_feature_ = L"feature";
    /// What the user typed
    static constexpr const wchar_t* searchkwd_stop_name_ = L"name";
    /// What the cards call it
    static constexpr const wchar_t* searchkwd_stop_title_ = L"title";
    /// The station's row in the city file, if it is one
    static constexpr const wchar_t* searchkwd_stop_station_id_ = L"station_id";
    /// The stop's row in the city file, if it is one
    static constexpr const wchar_t* searchkwd_stop_id_ = L"stop_id";
};

/// The prefix, the index unless it is -1, a colon and the field.
std::wstring MakeCriterionKey(std::wstring_view prefix, int index, std::wstring_view field);
