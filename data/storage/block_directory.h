#pragma once

#include "core/file/MemoryCursor.h"
#include "data/storage/mapped_part.h"

#include <cstdint>

namespace VeskData {

/// The entries of a "dir", "xdir" or "idir" part: one for each block, then a sentinel. Each begins with the first key
/// (row, index key or value) of its block.
class block_directory {
public:
    /// Raises "invalid directory size" for a part that is empty or holds a broken entry.
    block_directory(const Tesvil::file_view& part, std::uint32_t entry_size);

    std::uint32_t block_count() const { return m_block_count; }

    /// Takes the sentinel's place too.
    std::uint32_t first_key(std::uint32_t block) const { return field(block, 0); }
    std::uint32_t end_key() const { return first_key(m_block_count); }

    /// Where the block starts in the data; only entries of kBlockEntrySize have it.
    std::uint32_t data_offset(std::uint32_t block) const { return field(block, sizeof(std::uint32_t)); }

    /// The last block whose first key is not above the key, or else block 0. Never the sentinel, if there is a block.
    /// The search is quickest when `near` is a block shortly before it.
    std::uint32_t find_block(std::uint32_t key, std::uint32_t near = 0) const;

private:
    std::uint32_t field(std::uint32_t block, std::size_t offset) const {
        return Tesvil::load_little_endian<std::uint32_t>(m_entries.begin() + block * m_entry_size + offset);
    }
    std::uint32_t guess_block(std::uint32_t key, std::uint32_t near) const;

    mapped_part m_entries;
    std::size_t m_entry_size;
    std::uint32_t m_block_count;
    double m_blocks_per_key = 0;
};

} // namespace VeskData
