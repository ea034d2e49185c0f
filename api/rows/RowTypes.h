#pragma once

#include <string_view>

/// What IDataRow::Type answers, and what IDatabase::Table takes.
namespace RowType {

constexpr std::wstring_view kCity = L"vesk_city";
constexpr std::wstring_view kStreet = L"vesk_street";
constexpr std::wstring_view kAddress = L"vesk_address";
constexpr std::wstring_view kMapBuilding = L"vesk_map_building";
constexpr std::wstring_view kMapCity = L"vesk_map_city";
constexpr std::wstring_view kMapStreet = L"vesk_map_street";

} // namespace RowType
