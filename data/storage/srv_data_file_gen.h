#pragma once

#include "data/format/schema.h"
#include "data/storage/block_directory.h"
#include "data/storage/data_cursor.h"

#include <cstdint>
#include <string_view>

/// The stored columns and indexes. They never change, and any number of readers on any threads may share one.
namespace VeskData {

class part_directory;

/// A stream of values with its block directory. A missing part raises "unavailable part requested: NAME".
class srv_data_file_gen_base {
public:
    srv_data_file_gen_base(const part_directory& parts, std::string_view directory_name);
    srv_data_file_gen_base(const srv_data_file_gen_base&) = delete;
    srv_data_file_gen_base& operator=(const srv_data_file_gen_base&) = delete;
    virtual ~srv_data_file_gen_base() = default;

    const block_directory& directory() const { return m_directory; }
    const mapped_part& data() const { return m_data; }

    /// Raises "read beyond EOF" when the directory points outside the data.
    const std::uint8_t* block_start(std::uint32_t block) const {
        const std::uint32_t offset = m_directory.data_offset(block);
        if (offset > m_data.size())
            Tesvil::throw_beyond_eof();
        return m_data.begin() + offset;
    }

    /// Asks the processor for the bytes that a seek to the row or key will pass. It reads the directory, but loads no
    /// page of the data from the disk. Returns the block, which serves as `near` for a key that follows.
    std::uint32_t prefetch(std::uint32_t key, std::uint32_t near) const;

private:
    block_directory m_directory;
    mapped_part m_data;
};

/// A column.
class srv_fld_data_file_gen : public srv_data_file_gen_base {
public:
    class data_file;

    /// Raises "data corrupted" when the directory promises rows that the data cannot hold.
    srv_fld_data_file_gen(const part_directory& parts, const column_schema& schema);

    const column_schema& schema() const { return m_schema; }
    std::uint32_t first_row() const { return directory().first_key(0); }
    std::uint32_t end_row() const { return directory().end_key(); }
    std::uint32_t row_count() const { return end_row() - first_row(); }

    /// Null unless the column is indexed.
    virtual const block_directory* value_directory() const { return nullptr; }

private:
    const column_schema& m_schema;
};

/// A column of ascending numbers, whose rows can be found by value.
class srv_ifld_data_file_gen : public srv_fld_data_file_gen {
public:
    srv_ifld_data_file_gen(const part_directory& parts, const column_schema& schema);

    const block_directory* value_directory() const override { return &m_value_directory; }

private:
    block_directory m_value_directory;
};

/// The entries of an index.
class srv_idx_data_file_gen : public srv_data_file_gen_base {
public:
    explicit srv_idx_data_file_gen(const part_directory& parts);
};

} // namespace VeskData
