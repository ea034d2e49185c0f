#pragma once

namespace VeskData {
class vesk_data_file;
}

namespace Probe {

class CityTables;
class Findings;

/// Discounts, sizes of pictures, and what adverts refer to outside the tables: pages of help files, and the templates
/// of themes.
void CheckAdverts(VeskData::vesk_data_file& file, CityTables& city, Findings& findings);

} // namespace Probe
