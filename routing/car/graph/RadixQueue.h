#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <limits>
#include <vector>

namespace VeskRouting {

/// A priority queue for a search whose keys never fall. A key below the last one taken counts as equal to it.
/// Equal keys come in no particular order. It keeps its memory from one search to the next.
template <class Value>
class RadixQueue {
public:
    bool IsEmpty() const { return m_filled == 0; }
    /// The key of the value that was taken last.
    std::uint32_t LastKey() const { return m_lastKey; }

    void Clear() {
        for (auto& bucket : m_buckets)
            bucket.clear();
        m_filled = 0;
        m_lastKey = 0;
    }

    void Push(std::uint32_t key, Value value) { Place({std::max(key, m_lastKey), value}); }

    /// The queue must not be empty.
    Value Pop() {
        std::vector<Entry>& lowest = m_buckets[0];
        if (lowest.empty())
            SpreadNextBucket();
        const Value value = lowest.back().value;
        lowest.pop_back();
        if (lowest.empty())
            m_filled &= ~std::uint64_t{1};
        return value;
    }

private:
    struct Entry {
        std::uint32_t key;
        Value value;
    };

    // An entry lies in the bucket of the highest bit in which its key differs from the last key.
    void Place(const Entry& entry) {
        const auto bucket = std::bit_width(entry.key ^ m_lastKey);
        m_buckets[bucket].push_back(entry);
        m_filled |= std::uint64_t{1} << bucket;
    }

    void SpreadNextBucket() {
        std::vector<Entry>& next = m_buckets[std::countr_zero(m_filled)];
        m_filled &= m_filled - 1;
        m_lastKey = std::ranges::min(next, {}, &Entry::key).key;
        for (const Entry& entry : next)
            Place(entry);
        next.clear();
    }

    std::array<std::vector<Entry>, std::numeric_limits<std::uint32_t>::digits + 1> m_buckets;
    /// A bit for each bucket that has entries.
    std::uint64_t m_filled = 0;
    std::uint32_t m_lastKey = 0;
};

} // namespace VeskRouting
