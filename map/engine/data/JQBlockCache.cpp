#include "map/engine/data/JQBlockCache.h"

#include "map/engine/data/JQSingleShapes.h"
#include "map/engine/data/JqException.h"

#include <algorithm>
#include <numeric>

namespace jqMap::jqcmp {
namespace {

/// A row takes a bit in some field unless all are alike; that is believed for so many rows.
constexpr std::uint64_t kRowsWithoutBits = 1 << 20;

constexpr wchar_t kIllegalBlocks[] = L"Illegal block list";

bool ArePlausible(const std::vector<std::uint32_t>& rowCounts, std::uint64_t tableSize) {
    const std::uint64_t total = std::accumulate(rowCounts.begin(), rowCounts.end(), std::uint64_t{0});
    return rowCounts.size() <= kMaxBlocks && total <= tableSize * 8 + kRowsWithoutBits &&
           std::ranges::all_of(rowCounts, [](std::uint32_t count) { return count <= kMaxRowsInBlock; });
}

} // namespace

JQBlockCache::JQBlockCache(std::unique_ptr<IDataInputStream> table)
    : m_fields(std::move(table)), m_columns(GetFields().size()) {
    LoadOidIndex();
}

void JQBlockCache::LoadOidIndex() {
    const int oidField = FindOidField(GetFields());
    for (const JQMiniBlockEntry& block : BlocksOf(std::max(oidField, 0)).GetEntries())
        m_rowCounts.push_back(block.rowCount);
    if (!ArePlausible(m_rowCounts, m_fields.GetSize()))
        throw JqException(kIllegalBlocks);

    if (oidField < 0)
        m_oidIndex = std::make_unique<SimpleOidIndex>(m_rowCounts);
    else if (const auto type = FieldAt(oidField).fieldType; type == kFieldOid || type == kFieldInteger)
        m_oidIndex = std::make_unique<TableOidIndex>(*this, oidField);
    else
        throw JqException(L"OID Field should be INT type");
}

const JQFieldEntry& JQBlockCache::FieldAt(int field) const {
    if (field < 0 || field >= std::ssize(GetFields()))
        throw JqException(L"Illegal Filed index");
    return GetFields()[field];
}

const JQMiniBlockReader& JQBlockCache::BlocksOf(int field) {
    FieldAt(field);
    Column& column = m_columns[field];
    if (!column.blocks) {
        const std::size_t count = column.blocks.emplace(m_fields.OpenAt(field)).GetEntries().size();
        column.cached.resize(count);
        column.singles.resize(count);
    }
    return *column.blocks;
}

const JQMiniBlockReader& JQBlockCache::BlocksWith(std::uint32_t block, int field) {
    const JQMiniBlockReader& blocks = BlocksOf(field);
    const auto& entries = blocks.GetEntries();
    if (entries.size() != m_rowCounts.size() || block >= entries.size() ||
        entries[block].rowCount != m_rowCounts[block])
        throw JqException(kIllegalBlocks);
    return blocks;
}

const JQCashEntry& JQBlockCache::GetForOne(std::uint32_t block, int field) {
    if (!JQSingleShapes::AreIn(FieldAt(field)))
        return Get(block, field);
    const JQMiniBlockReader& blocks = BlocksWith(block, field);
    JQCachedBlock& cached = m_columns[field].singles[block];
    const auto* singles = static_cast<const JQSingleShapes*>(cached.decoded.get());
    if (m_columns[field].cached[block].decoded || (singles && singles->AreMany()))
        return Get(block, field);

    if (!singles) {
        const auto oidOfRow = [this, block](std::uint16_t row) {
            return m_oidIndex->OidAt({static_cast<std::uint16_t>(block), row});
        };
        cached.decoded = std::make_unique<JQSingleShapes>(FieldAt(field), blocks.GetEntries()[block],
                                                          blocks.OpenAt(block), oidOfRow);
    }
    cached.age = 0;
    return *cached.decoded;
}

const JQCashEntry& JQBlockCache::LoadBlock(std::uint32_t block, int field) {
    const JQMiniBlockReader& blocks = BlocksWith(block, field);
    auto decoded = JQCashEntry::Decode(FieldAt(field), blocks.GetEntries()[block], *blocks.OpenAt(block));
    if (decoded->GetKind() == JQCashEntry::Kind::Shapes) {
        static_cast<JQCashEntryShape&>(*decoded).Identify([&](std::uint16_t row) {
            return m_oidIndex->OidAt({static_cast<std::uint16_t>(block), row});
        });
    }
    return *(m_columns[field].cached[block] = {std::move(decoded)}).decoded;
}

void JQBlockCache::CollectDecoded(std::vector<JQCachedBlock*>& blocks) {
    for (Column& column : m_columns)
        for (auto* cached : {&column.cached, &column.singles})
            for (JQCachedBlock& block : *cached)
                if (block.decoded)
                    blocks.push_back(&block);
}

} // namespace jqMap::jqcmp
