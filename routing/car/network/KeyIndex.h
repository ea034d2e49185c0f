#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

namespace VeskRouting {

/// Finds the records that have some value in one of their fields. Keys may be any numbers; for dense ones, building
/// takes linear and finding constant time.
class KeyIndex {
public:
    template <class Record>
    KeyIndex(const std::vector<Record>& records, int Record::*field) {
        m_keys.reserve(records.size());
        for (const Record& record : records)
            m_keys.push_back(record.*field);
        OrderRecords();
        std::ranges::transform(m_records, m_keys.begin(), [&](int record) { return records[record].*field; });
    }

    /// The indexes of the records, ascending.
    std::span<const int> Find(int key) const;

private:
    /// By the keys, which still lie in the order of the records.
    void OrderRecords();
    std::uint32_t BucketOf(int key) const { return static_cast<std::uint32_t>(key) & m_bucketMask; }

    std::uint32_t m_bucketMask = 0;
    std::vector<std::uint32_t> m_bucketStarts;
    /// Both ordered by bucket, key and index.
    std::vector<int> m_keys;
    std::vector<int> m_records;
};

} // namespace VeskRouting
