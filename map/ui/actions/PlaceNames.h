#pragma once

#include <cstdint>
#include <string>

namespace VeskData {
class table_set;
class vesk_data_file;
} // namespace VeskData

// What the directory calls an object of the map. Only the first row that is linked to the object counts.

/// Both are true also without such a row, and throw when `tables` is null.
bool IsDistrictNameEmpty(const VeskData::table_set* tables, std::uint32_t mapObject);
bool IsSightNameEmpty(const VeskData::table_set* tables, std::uint32_t mapObject);

/// The name of the road that an object of the layer of streets is, in a city whose roads lie in that layer; else empty.
std::wstring StreetNameOfObject(VeskData::vesk_data_file& file, std::uint32_t mapObject);
