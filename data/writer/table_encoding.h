#pragma once

#include "data/writer/table_content.h"

#include <cstdint>

/// Tables and indexes as the containers that the file holds (data/FORMAT.md).
namespace VeskData {

/// Throws std::logic_error when an indexed column does not ascend.
byte_string encode_column(const column_content& column, std::uint32_t row_count);
byte_string encode_index(const index_content& index);
byte_string encode_table_set(const table_set_content& content);

} // namespace VeskData
