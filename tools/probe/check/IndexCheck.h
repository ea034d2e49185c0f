#pragma once

namespace Probe {

class CityTables;
class Findings;

/// Compares the indexes that follow from tables with those tables, which tells of missing entries as of wrong ones.
void CheckIndexes(CityTables& city, Findings& findings);

} // namespace Probe
