#pragma once

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// Compares the road network with the lines of the map that it lies on, and its rows with each other.
void CheckRoads(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
