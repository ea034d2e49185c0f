#include "map/engine/data/JQCashEntry.h"

#include "map/engine/data/coders/JQCompressor.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

/// A block's own word on its decoded size is believed up to the longest usual text in each row, and beyond that as
/// far as one bit could stand for one byte.
std::uint64_t RoomForTexts(const JQMiniBlockEntry& block) {
    const std::uint64_t plausible = block.rowCount * (kMaxTextLength + 2) + std::uint64_t{block.header.dataLength} * 8;
    return std::min<std::uint64_t>(block.header.decodedLength, plausible);
}

void RequireDecoded(bool isDecoded) {
    if (!isDecoded)
        throw JqException(L"Internal decompressor error");
}

void DecodeInto(JQDestination destination, JQCompressor& coder) {
    bool isNull;
    RequireDecoded(coder.Decode(destination, isNull));
}

std::size_t HeapSizeOf(const auto& container) {
    constexpr std::size_t kAllocatorsShare = 16;
    return container.capacity() * sizeof *container.data() + kAllocatorsShare;
}

class IntegerEntry final : public JQCashEntry {
public:
    IntegerEntry(JQCompressor& coder, std::uint32_t rowCount) : JQCashEntry(Kind::Integers), m_values(rowCount) {
        RequireDecoded(coder.DecodeIntegers(m_values));
    }

    const void* ValueAt(std::uint32_t row) const override {
        return row < m_values.size() && m_values[row] != kNullInteger ? &m_values[row] : nullptr;
    }

    std::size_t GetMemorySize() const override { return HeapSizeOf(m_values); }

private:
    std::vector<std::int32_t> m_values;
};

class TextEntry final : public JQCashEntry {
public:
    TextEntry(JQCompressor& coder, const JQMiniBlockEntry& block)
        : JQCashEntry(Kind::Texts), m_offsets(block.rowCount) {
        const std::uint64_t room = RoomForTexts(block);
        std::string text;
        for (std::uint32_t& offset : m_offsets) {
            DecodeInto(&text, coder);
            if (m_texts.size() + text.size() >= room)
                throw JqException(L"Map data block is longer than declared");
            offset = static_cast<std::uint32_t>(m_texts.size());
            m_texts.append(text.c_str(), text.size() + 1);
        }
    }

    const void* ValueAt(std::uint32_t row) const override {
        return row < m_offsets.size() ? &m_texts[m_offsets[row]] : nullptr;
    }

    std::size_t GetMemorySize() const override { return HeapSizeOf(m_offsets) + HeapSizeOf(m_texts); }

private:
    std::vector<std::uint32_t> m_offsets;
    std::string m_texts;
};

} // namespace

std::unique_ptr<JQCashEntry> JQCashEntry::Decode(const JQFieldEntry& field, const JQMiniBlockEntry& block,
                                                 IDataInputStream& input) {
    const auto coder = CreateCompressor(field.compressorName, field.compressorVersion);
    if (!coder)
        throw JqException(L"Illegal Compressor");
    BitReader reader(input);
    coder->LoadTables(reader);

    if (field.fieldType == kFieldShape)
        return std::make_unique<JQCashEntryShape>(*coder, block.rowCount);
    const bool integers = field.fieldType == kFieldInteger || field.fieldType == kFieldOid ||
                          (field.fieldType != kFieldString && coder->GetName() == kIntegerCoder);
    if (integers)
        return std::make_unique<IntegerEntry>(*coder, block.rowCount);
    return std::make_unique<TextEntry>(*coder, block);
}

JQCashEntryShape::JQCashEntryShape(JQCompressor& coder, std::uint32_t rowCount)
    : JQCashEntry(Kind::Shapes), m_shapes(rowCount) {
    m_memorySize = HeapSizeOf(m_shapes) + rowCount * sizeof(Row);
    for (GeoObject& shape : m_shapes) {
        DecodeInto(&shape, coder);
        m_memorySize += HeapSizeOf(shape.GetParts());
        for (const GeoComplex& part : shape.GetParts())
            m_memorySize += HeapSizeOf(part.GetPoints());
    }
}

void JQCashEntryShape::Identify(const std::function<std::optional<std::uint32_t>(std::uint16_t)>& oidOfRow) {
    m_rows.clear();
    m_rows.reserve(m_shapes.size());
    for (GeoObject& shape : m_shapes) {
        const auto oid = oidOfRow(static_cast<std::uint16_t>(m_rows.size()));
        shape.SetObjectId(oid.value_or(0));
        m_rows.push_back(
            {shape.x1, shape.y1, shape.x2, shape.y2, shape.GetLayerCode(), oid && !shape.IsEmpty() ? &shape : nullptr});
    }
}

} // namespace jqMap::jqcmp
