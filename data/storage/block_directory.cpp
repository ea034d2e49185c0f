#include "data/storage/block_directory.h"

#include "core/Exceptions.h"

#include <algorithm>

namespace VeskData {

block_directory::block_directory(const Tesvil::file_view& part, std::uint32_t entry_size)
    : m_entries(part), m_entry_size(entry_size), m_block_count(m_entries.size() / entry_size - 1) {
    if (m_entries.size() == 0 || m_entries.size() % entry_size != 0)
        throw tstd::umsgexception(L"invalid directory size");
    // The sentinel's key may lie far above all others, so it has no say in the slope.
    if (m_block_count > 1 && first_key(m_block_count - 1) > first_key(0))
        m_blocks_per_key = static_cast<double>(m_block_count - 1) / (first_key(m_block_count - 1) - first_key(0));
}

// Doubling steps keep the search logarithmic, and end even in a damaged directory.
std::uint32_t block_directory::search_from(std::uint32_t guess, std::uint32_t key) const {
    std::uint32_t low = guess;
    std::uint32_t high = low + 1;
    for (std::uint32_t step = 1; first_key(low) > key; step *= 2) {
        high = low;
        low -= std::min(step, low);
    }
    for (std::uint32_t step = 1; high < m_block_count && first_key(high) <= key; step *= 2) {
        low = high;
        high = std::min(high + step, m_block_count);
    }
    while (high - low > 1) {
        const std::uint32_t middle = low + (high - low) / 2;
        (first_key(middle) <= key ? low : high) = middle;
    }
    return low;
}

} // namespace VeskData
