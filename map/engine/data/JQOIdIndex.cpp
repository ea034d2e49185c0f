#include "map/engine/data/JQOIdIndex.h"

#include "map/engine/data/JQBlockCache.h"
#include "map/engine/data/JqException.h"

#include <algorithm>
#include <numeric>

namespace jqMap::jqcmp {
namespace {

/// A stable radix sort: the first click on a building waits for the index of all buildings.
template <class Entry>
void SortByOid(std::vector<Entry>& entries) {
    constexpr unsigned kDigitBits = 11;
    std::vector<Entry> sorted(entries.size());
    for (unsigned shift = 0; shift < 32; shift += kDigitBits) {
        std::array<std::size_t, 1 << kDigitBits> starts{};
        const auto digit = [&](const Entry& entry) { return (entry.oid >> shift) % starts.size(); };
        for (const Entry& entry : entries)
            ++starts[digit(entry)];
        std::exclusive_scan(starts.begin(), starts.end(), starts.begin(), std::size_t{0});
        for (const Entry& entry : entries)
            sorted[starts[digit(entry)]++] = entry;
        entries.swap(sorted);
    }
}

} // namespace

SimpleOidIndex::SimpleOidIndex(const std::vector<std::uint32_t>& rowCounts) : m_rowsBefore(rowCounts.size() + 1) {
    std::partial_sum(rowCounts.begin(), rowCounts.end(), m_rowsBefore.begin() + 1);
}

std::optional<JQRowPlace> SimpleOidIndex::Locate(std::uint32_t oid) {
    if (oid == 0 || oid > m_rowsBefore.back())
        throw JqException(L"Illegal OID: request OID = 0 or biger then maximumum");
    const auto block = std::ranges::lower_bound(m_rowsBefore, oid) - 1;
    return JQRowPlace{static_cast<std::uint16_t>(block - m_rowsBefore.begin()),
                      static_cast<std::uint16_t>(oid - *block - 1)};
}

std::optional<JQRowPlace> TableOidIndex::Locate(std::uint32_t oid) {
    if (!m_entries)
        m_entries = SortedEntries();
    const auto found = std::ranges::lower_bound(*m_entries, oid, {}, &Entry::oid);
    if (found == m_entries->end() || found->oid != oid)
        return std::nullopt;
    return found->place;
}

std::optional<std::uint32_t> TableOidIndex::OidAt(JQRowPlace place) {
    const auto value = static_cast<const std::int32_t*>(m_cache.Get(place.block, m_field).ValueAt(place.row));
    if (!value)
        return std::nullopt;
    return *value;
}

std::vector<TableOidIndex::Entry> TableOidIndex::SortedEntries() {
    const auto& rowCounts = m_cache.GetRowCounts();
    std::vector<Entry> entries;
    for (std::size_t block = 0; block < rowCounts.size(); ++block) {
        for (JQRowPlace place{static_cast<std::uint16_t>(block), 0}; place.row < rowCounts[block]; ++place.row) {
            if (const auto oid = OidAt(place))
                entries.push_back({*oid, place});
        }
    }
    SortByOid(entries);
    return entries;
}

} // namespace jqMap::jqcmp
