#pragma once

#include "data/format/data_file_header.h"
#include "data/format/data_file_options.h"
#include "data/writer/table_content.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace VeskData {

/// Everything that a city data file holds, in memory.
struct data_file_content {
    data_file_header header;
    std::optional<data_file_options> options = data_file_options();
    table_set_content tables;
    std::map<std::string, byte_string, std::less<>> parts; ///< Of the main block: kMapPart, kUiPart, kTransportPart.
    table_set_content quick_tables;                        ///< Empty: the file has no quick data.
    byte_string aligned_data;                              ///< Empty: the file has no aligned data.
};

/// The bytes of the file; the same content gives the same bytes.
/// Throws std::logic_error, with the names of table and column, when the rows of an indexed column do not ascend.
byte_string encode_data_file(const data_file_content& content);

/// Throws std::runtime_error when the file cannot be written.
void write_data_file(const data_file_content& content, const std::filesystem::path& path);

/// Writes NAME.tsv for each table and index into the folder, which is made if need be. The first line names the
/// columns: "row" and the stored columns of a table, "key" and "value" of an index. Values are as cell_text gives them.
void dump_data_file(const data_file_content& content, const std::filesystem::path& folder);

} // namespace VeskData
