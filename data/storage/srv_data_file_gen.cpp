#include "data/storage/srv_data_file_gen.h"

#include "data/file/part_directory.h"
#include "data/format/constants.h"
#include "data/storage/prefetch.h"

#include <algorithm>

namespace VeskData {

srv_data_file_gen_base::srv_data_file_gen_base(const part_directory& parts, std::string_view directory_name)
    : m_directory(parts.at(directory_name), kBlockEntrySize), m_data(parts.at(kValuesPart)) {}

std::uint32_t srv_data_file_gen_base::prefetch(std::uint32_t key, std::uint32_t near) const {
    if (m_directory.block_count() == 0)
        return 0;
    const std::uint32_t block = m_directory.find_block(key, near);
    const std::uint32_t start = m_directory.data_offset(block);
    const std::uint32_t end = std::min(m_directory.data_offset(block + 1), m_data.size());
    const std::uint32_t keys = m_directory.first_key(block + 1) - m_directory.first_key(block);
    const std::uint32_t passed_keys = key + 1 - m_directory.first_key(block);
    // Values are taken to be of one length. Should the product overflow, the hint is merely too short.
    if (start < end && keys != 0)
        prefetch_bytes({m_data.begin() + start, std::min((end - start) * passed_keys / keys, end - start)});
    return block;
}

srv_fld_data_file_gen::srv_fld_data_file_gen(const part_directory& parts, const column_schema& schema)
    : srv_data_file_gen_base(parts, kRowDirectoryPart), m_schema(schema) {
    if (end_row() < first_row() || (!schema.is_grouped() && row_count() > data().size()))
        throw_data_corrupted();
}

srv_ifld_data_file_gen::srv_ifld_data_file_gen(const part_directory& parts, const column_schema& schema)
    : srv_fld_data_file_gen(parts, schema), m_value_directory(parts.at(kValueDirectoryPart), kValueEntrySize) {}

srv_idx_data_file_gen::srv_idx_data_file_gen(const part_directory& parts)
    : srv_data_file_gen_base(parts, kKeyDirectoryPart) {}

} // namespace VeskData
