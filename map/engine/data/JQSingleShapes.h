#pragma once

#include "map/engine/data/JQCashEntry.h"
#include "map/engine/data/coders/JQShapeCompressor.h"

#include <unordered_map>

namespace jqMap::jqcmp {

/// A block of shapes of which only a few are wanted: it makes each when that is first asked for.
class JQSingleShapes final : public JQCashEntry {
public:
    /// Whether the blocks of the field can be read this way.
    static bool AreIn(const JQFieldEntry& field);

    using OidOfRow = std::function<std::optional<std::uint32_t>(std::uint16_t row)>;

    /// Takes all of the block's bytes at once, and throws JqException when they are damaged.
    JQSingleShapes(const JQFieldEntry& field, const JQMiniBlockEntry& block, IDataInputStream& input,
                   OidOfRow oidOfRow);

    /// Whether so many were asked for that decoding the whole block is cheaper than going on.
    bool AreMany() const;
    const void* ValueAt(std::uint32_t row) const override;
    std::size_t GetMemorySize() const override;

private:
    GeoObject Decode(std::uint32_t row) const;

    std::uint32_t m_rowCount;
    std::size_t m_byteCount;
    OidOfRow m_oidOfRow;
    BitReader m_reader;
    mutable JQShapeCompressor m_coder;
    /// Of the first of every few rows.
    std::vector<JQShapeCompressor::Place> m_places;
    mutable std::unordered_map<std::uint32_t, GeoObject> m_shapes;
};

} // namespace jqMap::jqcmp
