#pragma once

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// Whether the map's tables have layers that draw them, with symbols that exist.
void CheckLook(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

} // namespace Probe
