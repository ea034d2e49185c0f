#pragma once

namespace VeskData {
class vesk_data_file;
}

namespace Probe {

class Findings;

/// The file's blocks, header and options: first of all whether Vesk opens it.
void CheckHeader(VeskData::vesk_data_file& file, Findings& findings);

} // namespace Probe
