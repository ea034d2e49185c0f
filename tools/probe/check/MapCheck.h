#pragma once

#include <cstdint>

class BaseViewThreadContext;

namespace jqMap::jqcmp {
class JQDatabase;
class JQDBTable;
} // namespace jqMap::jqcmp

namespace jqMap {
class GeoObject;
}

namespace Probe {

class CityTables;
class Findings;

/// The objects must be numbered from 1 without gaps. Returns their number, and throws at the first fault.
std::uint32_t CheckObjectNumbers(jqMap::jqcmp::JQDBTable& table);

/// Null for an object that isn't there, or whose table is null: CheckMapReferences tells of those that rows name.
const jqMap::GeoObject* FindShape(jqMap::jqcmp::JQDBTable* table, std::uint32_t object);

/// Every map object that a table or index of the directory names must be there, and addresses lie in their houses.
void CheckMapReferences(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
