#pragma once

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// What the directory joins must lie together on the map: roads on their streets, streets in their settlement.
void CheckNeighbours(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
