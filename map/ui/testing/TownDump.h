#pragma once

#include "data/writer/dump_reader.h"
#include "testing/TestFiles.h"

// What the sample town holds, read without the data file's reader.
namespace Testing {

inline VeskData::table_content DumpedTable(std::string_view name) {
    return VeskData::read_dumped_table(SampleTownDump(), name);
}

inline VeskData::index_content DumpedIndex(std::string_view name) {
    return VeskData::read_dumped_index(SampleTownDump(), name);
}

} // namespace Testing
