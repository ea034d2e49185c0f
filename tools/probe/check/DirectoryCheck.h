#pragma once

namespace Probe {

class CityTables;
class Findings;

/// Tables that others call for, and what rows of several tables must agree on.
void CheckDirectory(CityTables& city, Findings& findings);

} // namespace Probe
