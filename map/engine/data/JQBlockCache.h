#pragma once

#include "map/engine/data/JQCashEntry.h"
#include "map/engine/data/JQDBReader.h"
#include "map/engine/data/JQOIdIndex.h"

#include <optional>

namespace jqMap::jqcmp {

/// The place of one block of one field in the cache.
struct JQCachedBlock {
    std::unique_ptr<JQCashEntry> decoded;
    /// How many trims of the database have passed since it was last asked for.
    std::uint32_t age = 0;
};

/// What an open table has read: its fields, its OID index, and the blocks that were asked for.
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
            auto& cached = m_columns[field].cached;
            if (block < cached.size() && cached[block].decoded) {
                cached[block].age = 0;
                return *cached[block].decoded;
            }
        }
        return LoadBlock(block, field);
    }
    /// The same, for a caller who wants one value: of a block of shapes that is not decoded it makes only those.
    const JQCashEntry& GetForOne(std::uint32_t block, int field);

    /// Appends the blocks that are decoded. One that is emptied is decoded again when it is next asked for.
    void CollectDecoded(std::vector<JQCachedBlock*>& blocks);

private:
    struct Column {
        std::optional<JQMiniBlockReader> blocks;
        std::vector<JQCachedBlock> cached;
        /// Blocks of shapes of which only single ones were asked for. They stay when the whole block is decoded, for
        /// their shapes are in use.
        std::vector<JQCachedBlock> singles;
    };

    void LoadOidIndex();
    const JQMiniBlockReader& BlocksOf(int field);
    /// Those of the field, when it has this block as the table does; else throws.
    const JQMiniBlockReader& BlocksWith(std::uint32_t block, int field);
    const JQCashEntry& LoadBlock(std::uint32_t block, int field);

    JQDBFieldReader m_fields;
    std::vector<Column> m_columns;
    std::vector<std::uint32_t> m_rowCounts;
    std::unique_ptr<JQOIdIndex> m_oidIndex;
};

} // namespace jqMap::jqcmp
