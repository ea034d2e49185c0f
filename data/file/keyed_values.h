#pragma once

#include "data/format/data_file_header.h"
#include "data/format/data_file_options.h"

/// The two containers whose parts are single values.
namespace VeskData {

class part_directory;

/// A missing required key raises "unavailable part requested: KEY".
data_file_header read_header_keys(const part_directory& keys);

data_file_options read_option_keys(const part_directory& keys);

} // namespace VeskData
