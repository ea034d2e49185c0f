#pragma once

#include "map/engine/data/JQEntries.h"

#include <optional>
#include <vector>

namespace jqMap::jqcmp {

class JQBlockCache;

/// Between the OIDs of a table's records and their places.
class JQOIdIndex {
public:
    virtual ~JQOIdIndex() = default;

    virtual std::optional<JQRowPlace> Locate(std::uint32_t oid) = 0;
    /// Nothing for a record whose OID is null. The place must be one of the table's.
    virtual std::optional<std::uint32_t> OidAt(JQRowPlace place) = 0;
};

/// Numbers the records from 1; Locate throws JqException for any other number.
class SimpleOidIndex final : public JQOIdIndex {
public:
    explicit SimpleOidIndex(const std::vector<std::uint32_t>& rowCounts);

    std::optional<JQRowPlace> Locate(std::uint32_t oid) override;
    std::optional<std::uint32_t> OidAt(JQRowPlace place) override { return m_rowsBefore[place.block] + place.row + 1; }

private:
    std::vector<std::uint32_t> m_rowsBefore; // each block, and the end
};

/// Takes the OIDs from a field, all of which is decoded only by the first Locate. Of equal OIDs the first is found.
class TableOidIndex final : public JQOIdIndex {
public:
    TableOidIndex(JQBlockCache& cache, int field) : m_cache(cache), m_field(field) {}

    std::optional<JQRowPlace> Locate(std::uint32_t oid) override;
    std::optional<std::uint32_t> OidAt(JQRowPlace place) override;

private:
    std::vector<std::uint64_t> SortedEntries();

    JQBlockCache& m_cache;
    int m_field;
    /// Each is the OID, the block and the row, from the highest bits down.
    std::optional<std::vector<std::uint64_t>> m_entries;
};

} // namespace jqMap::jqcmp
