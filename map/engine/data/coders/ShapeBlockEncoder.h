#pragma once

#include "map/engine/data/coders/ShapeBlockHeader.h"
#include "map/engine/geometry/GeoObject.h"

#include <span>
#include <vector>

namespace jqMap::jqcmp {

/// The writing side of JQShapeCompressor. The tables stand before the records that they are counted from, so the
/// records are first laid out as a list of items.
class ShapeBlockEncoder {
public:
    ShapeBlockEncoder(int version, std::span<const GeoObject* const> objects);

    const ShapeBlockHeader& GetHeader() const { return m_header; }
    void WriteTablesAndRecords(BitWriter& writer) const;

private:
    enum class Form : std::uint8_t { Coded, Flag, Byte, VarUInt };

    struct Item {
        std::int32_t value;
        Form form;
        ShapeStream stream = kShapeStreamCount; ///< of a coded item
    };

    void Survey(std::span<const GeoObject* const> objects);
    void SurveyAttributes(const GeoComplex& part);
    void AddObject(const GeoObject& object);
    void AddPart(const GeoComplex& part);
    void AddFixedAttributes(const GeoComplex& part);
    void AddCountedBytes(std::span<const std::uint8_t> bytes);
    /// These two add nothing when the block has no such stream.
    void AddCoded(ShapeStream stream, std::int64_t value);
    void AddAttributeBytes(ShapeStream lengths, const GeoRectExt& owner);
    void AddBytes(std::span<const std::uint8_t> bytes);

    ShapeBlockHeader m_header;
    tagGeoPoint m_running;
    std::vector<Item> m_items;
    std::array<std::vector<std::int32_t>, kShapeStreamCount> m_streams;
};

} // namespace jqMap::jqcmp
