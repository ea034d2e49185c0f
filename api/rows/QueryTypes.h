#pragma once

#include <string_view>

/// What IDatabase::CreateQuery takes. NamedValues.cpp has their criteria.
namespace QueryType {

/// Finds settlements.
constexpr std::wstring_view kCity = L"city";
/// Finds streets.
constexpr std::wstring_view kStreet = L"street";
/// Finds the houses of a street.
constexpr std::wstring_view kAddress = L"address";
/// Finds the building that has an address.
constexpr std::wstring_view kMapBuilding = L"map_building";
/// Finds what lies in an area of the map.
constexpr std::wstring_view kSpatial = L"spatial";

} // namespace QueryType
