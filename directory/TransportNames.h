#pragma once

#include <cstdint>
#include <string>

class City;

// What public transport is called in cards and reports. All are plain text, and empty for what the city lacks.

/// "автобус": the city's own name for the type, or ours in a city that names no types.
std::wstring GetTransportTypeName(int transportType, City& city);

/// Of a row of "ctr_route" and of "ctr_station". Outside the main city its settlement follows in brackets.
std::wstring GetRouteDisplayName(std::uint32_t route, City& city);
std::wstring GetStationDisplayName(std::uint32_t station, City& city);
