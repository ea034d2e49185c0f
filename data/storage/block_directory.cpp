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

inline std::uint32_t block_directory::guess_block(std::uint32_t key, std::uint32_t near) const {
    const std::uint32_t start = near < m_block_count && first_key(near) <= key ? near : 0;
    const double guess = start + (key - first_key(start)) * m_blocks_per_key;
    return static_cast<std::uint32_t>(std::min<double>(guess, m_block_count - 1));
}

// Evenly spread keys are found at the first guess. Doubling steps keep the other cases logarithmic, and end even in
// a damaged directory.
std::uint32_t block_directory::find_block(std::uint32_t key, std::uint32_t near) const {
    if (m_block_count <= 1 || key < first_key(0))
        return 0;
    std::uint32_t low = guess_block(key, near);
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
