#pragma once

#include "map/engine/data/JQCashEntry.h"
#include "map/engine/data/coders/JQShapeCompressor.h"

#include <unordered_map>

namespace jqMap::jqcmp {

/// A block of shapes of which only a few are wanted: it makes each when that is first asked for. It keeps no copy of
/// the block, but reads the bytes of a few rows anew.
class JQSingleShapes final : public JQCashEntry {
public:
    /// Whether the blocks of the field can be read this way.
    static bool AreIn(const JQFieldEntry& field);

    using OidOfRow = std::function<std::optional<std::uint32_t>(std::uint16_t row)>;

    /// Reads the block once, and throws JqException when it is damaged.
    JQSingleShapes(const JQFieldEntry& field, const JQMiniBlockEntry& block, std::unique_ptr<IDataInputStream> input,
                   OidOfRow oidOfRow);

    /// Whether so many were asked for that decoding the whole block is cheaper than going on.
    bool AreMany() const;
    const void* ValueAt(std::uint32_t row) const override;
    std::size_t GetMemorySize() const override;

private:
    GeoObject Decode(std::uint32_t row) const;
    void GoTo(std::uint32_t row) const;

    std::uint32_t m_rowCount;
    OidOfRow m_oidOfRow;
    std::unique_ptr<IDataInputStream> m_input;
    /// On the few rows among which the last shape lay.
    mutable BitReader m_reader;
    mutable JQShapeCompressor m_coder;
    /// Of the first of every few rows, and the end.
    std::vector<JQShapeCompressor::Place> m_places;
    mutable std::unordered_map<std::uint32_t, GeoObject> m_shapes;
};

} // namespace jqMap::jqcmp
