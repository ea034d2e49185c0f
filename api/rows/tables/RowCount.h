#pragma once

#include "city/City.h"
#include "data/file/vesk_data_file.h"

/// 0 for a table that the city lacks.
template <class Table>
std::uint32_t RowCount(City& city) {
    const Table* table = city.GetDataFile().get_tables().get<Table>();
    return table ? table->table_row_count() : 0;
}
