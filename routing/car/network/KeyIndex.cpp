#include "routing/car/network/KeyIndex.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace VeskRouting {

void KeyIndex::OrderRecords() {
    const std::size_t bucketCount = std::bit_ceil(m_keys.size());
    m_bucketMask = static_cast<std::uint32_t>(bucketCount - 1);
    m_bucketStarts.assign(bucketCount + 1, 0);
    for (const int key : m_keys)
        ++m_bucketStarts[BucketOf(key)];
    std::partial_sum(m_bucketStarts.begin(), m_bucketStarts.end(), m_bucketStarts.begin());

    m_records.resize(m_keys.size());
    for (auto record = static_cast<int>(m_keys.size()); record-- > 0;)
        m_records[--m_bucketStarts[BucketOf(m_keys[record])]] = record;
    const auto keyOf = [this](int record) { return m_keys[record]; };
    for (std::size_t bucket = 0; bucket < bucketCount; ++bucket) {
        const std::span records(m_records.data() + m_bucketStarts[bucket],
                                m_records.data() + m_bucketStarts[bucket + 1]);
        if (!std::ranges::is_sorted(records, {}, keyOf))
            std::ranges::stable_sort(records, {}, keyOf);
    }
}

std::span<const int> KeyIndex::Find(int key) const {
    const std::uint32_t bucket = BucketOf(key);
    const auto [first, end] =
        std::equal_range(m_keys.begin() + m_bucketStarts[bucket], m_keys.begin() + m_bucketStarts[bucket + 1], key);
    return std::span(m_records).subspan(first - m_keys.begin(), end - first);
}

} // namespace VeskRouting
