#pragma once

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// Compares the names of rows with those that the map gives their objects. Rows that were sorted after others had
/// referred to them, or counted from 0, have the names of their neighbours.
void CheckNames(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
