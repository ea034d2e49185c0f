#pragma once

namespace Probe {

class CityTables;
class Findings;

/// Numbers in their units and ranges, codes, what must not repeat, and the order of rows.
void CheckValues(CityTables& city, Findings& findings);

} // namespace Probe
