#pragma once

#include "data/writer/table_content.h"

#include <filesystem>
#include <string_view>

/// Reads back what dump_data_file wrote, so that tests and benchmarks get a city's rows without the file's reader.
/// Both throw std::runtime_error for a file that is missing or malformed.
namespace VeskData {

table_content read_dumped_table(const std::filesystem::path& folder, std::string_view name);
index_content read_dumped_index(const std::filesystem::path& folder, std::string_view name);

} // namespace VeskData
