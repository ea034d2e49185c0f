#pragma once

namespace Probe {

class CityTables;
class Findings;

/// Names that are missing, encodings, XML, and the cases of streets' names.
void CheckTexts(CityTables& city, Findings& findings);

} // namespace Probe
