#pragma once

#include "data/format/cell_value.h"
#include "data/storage/table_base.h"

#include <cstdint>

namespace VeskData {

/// For tools that treat all tables alike: one value of any column; 0 or empty when there is no such row.
cell_value read_cell(const table_base& table, const column_schema& column, std::uint32_t row);

} // namespace VeskData
