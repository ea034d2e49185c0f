#include "map/engine/data/JQOIdIndex.h"

#include "map/engine/data/JQBlockCache.h"
#include "map/engine/data/JqException.h"

#include <algorithm>
#include <boost/sort/spreadsort/integer_sort.hpp>
#include <numeric>

namespace jqMap::jqcmp {
namespace {

std::optional<std::uint32_t> OidIn(const JQCashEntry& oids, std::uint32_t row) {
    const auto value = static_cast<const std::int32_t*>(oids.ValueAt(row));
    return value ? std::optional<std::uint32_t>(*value) : std::nullopt;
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
    const auto found = std::ranges::lower_bound(*m_entries, std::uint64_t{oid} << 32);
    if (found == m_entries->end() || *found >> 32 != oid)
        return std::nullopt;
    return JQRowPlace{static_cast<std::uint16_t>(*found >> 16), static_cast<std::uint16_t>(*found)};
}

std::optional<std::uint32_t> TableOidIndex::OidAt(JQRowPlace place) {
    return OidIn(m_cache.Get(place.block, m_field), place.row);
}

std::vector<std::uint64_t> TableOidIndex::SortedEntries() {
    const auto& rowCounts = m_cache.GetRowCounts();
    std::vector<std::uint64_t> entries;
    entries.reserve(std::accumulate(rowCounts.begin(), rowCounts.end(), std::size_t{0}));
    for (std::uint32_t block = 0; block < rowCounts.size(); ++block) {
        const JQCashEntry& oids = m_cache.Get(block, m_field);
        for (std::uint32_t row = 0; row < rowCounts[block]; ++row) {
            if (const auto oid = OidIn(oids, row))
                entries.push_back(std::uint64_t{*oid} << 32 | block << 16 | row);
        }
    }
    // The first click on a building waits for the index of all buildings.
    boost::sort::spreadsort::integer_sort(entries.begin(), entries.end());
    return entries;
}

} // namespace jqMap::jqcmp
