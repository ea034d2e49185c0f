#include "data/storage/srv_data_file_gen.h"

#include "data/file/part_directory.h"
#include "data/format/constants.h"

namespace VeskData {

srv_data_file_gen_base::srv_data_file_gen_base(const part_directory& parts, std::string_view directory_name)
    : m_directory(parts.at(directory_name), kBlockEntrySize), m_data(parts.at(kValuesPart)) {}

const std::uint8_t* srv_data_file_gen_base::block_start(std::uint32_t block) const {
    const std::uint32_t offset = m_directory.data_offset(block);
    if (offset > m_data.size())
        Tesvil::throw_beyond_eof();
    return m_data.begin() + offset;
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
