#pragma once

namespace VeskData {
class vesk_data_file;
}

namespace Probe {

class CityTables;
class Findings;

/// Compares the search dictionary with the names that it must hold.
void CheckDictionary(VeskData::vesk_data_file& file, CityTables& city, Findings& findings);

} // namespace Probe
