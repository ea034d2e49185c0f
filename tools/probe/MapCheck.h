#pragma once

#include <cstdint>
#include <string_view>

namespace VeskData {
class table_set;
}

namespace jqMap::jqcmp {
class JQDatabase;
class JQDBTable;
} // namespace jqMap::jqcmp

// Checks of a city's map. Each throws std::exception at its first fault.
namespace Probe {

/// The objects must be numbered from 1 without gaps. Returns their number.
std::uint32_t CheckObjectNumbers(jqMap::jqcmp::JQDBTable& table);

/// Every map object that a table or index of the directory names must be there.
void CheckMapReferences(const VeskData::table_set& directory, const jqMap::jqcmp::JQDatabase& map);

} // namespace Probe
