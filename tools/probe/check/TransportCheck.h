#pragma once

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// Compares the tables of public transport with each other, and the times between stops with the map's distances.
void CheckTransport(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
