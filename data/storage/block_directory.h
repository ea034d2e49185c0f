#pragma once

#include "core/file/MemoryCursor.h"
#include "data/storage/mapped_part.h"
#include "data/storage/prefetch.h"

#include <algorithm>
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
    std::uint32_t find_block(std::uint32_t key, std::uint32_t near = 0) const {
        if (m_block_count <= 1 || key < first_key(0))
            return 0;
        const std::uint32_t guess = guess_block(key, near);
        return first_key(guess) <= key && key < first_key(guess + 1) ? guess : search_from(guess, key);
    }

    /// Asks the processor for the entry at which a search for the key would begin.
    void prefetch(std::uint32_t key, std::uint32_t near = 0) const {
        if (m_block_count > 1 && key >= first_key(0))
            prefetch_line(m_entries.begin() + guess_block(key, near) * m_entry_size);
    }

private:
    std::uint32_t field(std::uint32_t block, std::size_t offset) const {
        return Tesvil::load_little_endian<std::uint32_t>(m_entries.begin() + block * m_entry_size + offset);
    }

    /// Evenly spread keys lie in the block that this names.
    std::uint32_t guess_block(std::uint32_t key, std::uint32_t near) const {
        const std::uint32_t start = near < m_block_count && first_key(near) <= key ? near : 0;
        const double guess = start + (key - first_key(start)) * m_blocks_per_key;
        return static_cast<std::uint32_t>(std::min<double>(guess, m_block_count - 1));
    }
    std::uint32_t search_from(std::uint32_t guess, std::uint32_t key) const;

    mapped_part m_entries;
    std::size_t m_entry_size;
    std::uint32_t m_block_count;
    double m_blocks_per_key = 0;
};

} // namespace VeskData
