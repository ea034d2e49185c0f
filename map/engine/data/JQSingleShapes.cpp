#include "map/engine/data/JQSingleShapes.h"

#include "map/engine/data/MapText.h"
#include "map/engine/data/stream/JQLimitedInputStream.h"

namespace jqMap::jqcmp {
namespace {

constexpr std::uint32_t kRowsPerPlace = 16;
/// Of a block's shapes, one in so many may be asked for alone.
constexpr std::uint32_t kRowsPerShape = 8;

} // namespace

bool JQSingleShapes::AreIn(const JQFieldEntry& field) {
    return field.fieldType == kFieldShape && SameMapName(field.compressorName, kShapeCoder);
}

JQSingleShapes::JQSingleShapes(const JQFieldEntry& field, const JQMiniBlockEntry& block,
                               std::unique_ptr<IDataInputStream> input, OidOfRow oidOfRow)
    : JQCashEntry(Kind::Shapes), m_rowCount(block.rowCount), m_oidOfRow(std::move(oidOfRow)), m_input(std::move(input)),
      m_reader(*m_input), m_coder(field.compressorVersion) {
    m_coder.LoadTables(m_reader);
    m_places.reserve(m_rowCount / kRowsPerPlace + 2);
    for (std::uint32_t row = 0; row < m_rowCount; ++row) {
        if (row % kRowsPerPlace == 0)
            m_places.push_back(m_coder.GetPlace());
        m_coder.Skip();
    }
    m_places.push_back(m_coder.GetPlace());
}

bool JQSingleShapes::AreMany() const {
    return m_shapes.size() * kRowsPerShape > m_rowCount;
}

const void* JQSingleShapes::ValueAt(std::uint32_t row) const {
    if (row >= m_rowCount)
        return nullptr;
    auto known = m_shapes.find(row);
    if (known == m_shapes.end())
        known = m_shapes.emplace(row, Decode(row)).first;
    return known->second.IsEmpty() ? nullptr : &known->second;
}

GeoObject JQSingleShapes::Decode(std::uint32_t row) const {
    GeoObject shape;
    const auto oid = m_oidOfRow(static_cast<std::uint16_t>(row));
    if (!oid)
        return shape;

    GoTo(row);
    bool isNull;
    m_coder.Decode(&shape, isNull);
    shape.SetObjectId(*oid);
    return shape;
}

void JQSingleShapes::GoTo(std::uint32_t row) const {
    constexpr std::uint64_t kBitsPerByte = 8;
    JQShapeCompressor::Place place = m_places[row / kRowsPerPlace];
    const auto start = static_cast<std::uint32_t>(place.position / kBitsPerByte);
    const auto end = static_cast<std::uint32_t>(m_places[row / kRowsPerPlace + 1].position / kBitsPerByte);
    JQLimitedInputStream rows(*m_input, start, end + 1 - start);
    m_reader = BitReader(rows);
    place.position %= kBitsPerByte;
    m_coder.GoTo(place);
    for (std::uint32_t before = row % kRowsPerPlace; before > 0; --before)
        m_coder.Skip();
}

std::size_t JQSingleShapes::GetMemorySize() const {
    constexpr std::size_t kTables = 16 << 10;
    constexpr std::size_t kShape = 400;
    return kTables + m_places.size() * sizeof m_places.front() + m_shapes.size() * kShape;
}

} // namespace jqMap::jqcmp
