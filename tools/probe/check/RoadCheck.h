#pragma once

#include "data/format/data_file_options.h"

namespace jqMap::jqcmp {
class JQDatabase;
}

namespace Probe {

class CityTables;
class Findings;

/// Compares the road network with the lines of the map that it lies on, and its rows with each other.
void CheckRoads(CityTables& city, const jqMap::jqcmp::JQDatabase& map, Findings& findings);

/// Where traffic keeps to the right, roundabouts are driven anticlockwise.
void CheckRoundabouts(CityTables& city, const jqMap::jqcmp::JQDatabase& map, VeskData::traffic_side side,
                      Findings& findings);

} // namespace Probe
