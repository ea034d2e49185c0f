#pragma once

#include "map/engine/data/JQEntries.h"
#include "map/engine/geometry/GeoObject.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace jqMap::jqcmp {

class JQCompressor;

/// One decoded block of one field.
class JQCashEntry {
public:
    enum class Kind { Integers, Texts, Shapes };

    /// Decodes the block whose bytes `input` holds. Throws JqException when they are damaged.
    static std::unique_ptr<JQCashEntry> Decode(const JQFieldEntry& field, const JQMiniBlockEntry& block,
                                               IDataInputStream& input);
    virtual ~JQCashEntry() = default;

    Kind GetKind() const { return m_kind; }
    /// Points to an std::int32_t, a zero-terminated text or a GeoObject. Null for a null value or beyond the last row.
    virtual const void* ValueAt(std::uint32_t row) const = 0;
    /// About how many bytes it takes.
    virtual std::size_t GetMemorySize() const = 0;

protected:
    explicit JQCashEntry(Kind kind) : m_kind(kind) {}

private:
    Kind m_kind;
};

class JQCashEntryShape final : public JQCashEntry {
public:
    /// Bounds and layer lie apart from the shapes, so that a query walks through little memory.
    struct Row {
        bool Meets(const GeoRect& rect) const {
            return x2 >= rect.x1 && y2 >= rect.y1 && rect.x2 >= x1 && rect.y2 >= y1 && shape;
        }

        std::int32_t x1, y1, x2, y2;
        std::int32_t layerCode;
        const GeoObject* shape; ///< null without a shape or an OID
    };

    JQCashEntryShape(JQCompressor& coder, std::uint32_t rowCount);

    /// Gives the shapes their OIDs; they are handed out only after that.
    void Identify(const std::function<std::optional<std::uint32_t>(std::uint16_t row)>& oidOfRow);
    const std::vector<Row>& GetRows() const { return m_rows; }
    const void* ValueAt(std::uint32_t row) const override { return row < m_rows.size() ? m_rows[row].shape : nullptr; }
    std::size_t GetMemorySize() const override { return m_memorySize; }

private:
    std::size_t m_memorySize = 0;
    std::vector<GeoObject> m_shapes;
    std::vector<Row> m_rows;
};

} // namespace jqMap::jqcmp
