#pragma once

#include "map/engine/data/JQCashEntry.h"
#include "map/engine/data/JQDBReader.h"
#include "map/engine/data/JQOIdIndex.h"

#include <optional>

namespace jqMap::jqcmp {

/// What an open table has read: its fields, its OID index, and every block that was ever asked for.
class JQBlockCache {
public:
    /// Reads the field list from the table's entry, and one field's block list.
    explicit JQBlockCache(std::unique_ptr<IDataInputStream> table);

    const std::vector<JQFieldEntry>& GetFields() const { return m_fields.GetEntries(); }
    /// Throws JqException when there is no such field.
    const JQFieldEntry& FieldAt(int field) const;
    /// The number of rows of each block.
    const std::vector<std::uint32_t>& GetRowCounts() const { return m_rowCounts; }
    JQOIdIndex& GetOidIndex() { return *m_oidIndex; }

    /// Throws JqException when there is no such block or field, or when the block is damaged.
    const JQCashEntry& Get(std::uint32_t block, int field) {
        if (static_cast<std::size_t>(field) < m_columns.size()) {
            const auto& decoded = m_columns[field].decoded;
            if (block < decoded.size() && decoded[block])
                return *decoded[block];
        }
        return LoadBlock(block, field);
    }

private:
    struct Column {
        std::optional<JQMiniBlockReader> blocks;
        std::vector<std::unique_ptr<JQCashEntry>> decoded;
    };

    void LoadOidIndex();
    const JQMiniBlockReader& BlocksOf(int field);
    const JQCashEntry& LoadBlock(std::uint32_t block, int field);

    JQDBFieldReader m_fields;
    std::vector<Column> m_columns;
    std::vector<std::uint32_t> m_rowCounts;
    std::unique_ptr<JQOIdIndex> m_oidIndex;
};

} // namespace jqMap::jqcmp
