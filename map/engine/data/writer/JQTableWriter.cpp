#include "map/engine/data/writer/JQTableWriter.h"

#include "map/engine/data/MapText.h"
#include "map/engine/data/coders/JQTextCompressor.h"
#include "map/engine/data/writer/JQListWriter.h"
#include "map/engine/data/writer/NeighbourhoodOrder.h"

#include <algorithm>
#include <utility>

namespace jqMap::jqcmp {
namespace {

/// Any number but 0 says that an entry's data are not stored as they are.
constexpr std::uint16_t kCodedBlock = 1;

[[noreturn]] void Refuse(const std::wstring& reason, const std::string& name) {
    throw JqException(reason + L": " + FromMapText(name));
}

/// The usual one first.
std::vector<std::string_view> CodersFor(JQFieldType type) {
    switch (type) {
    case kFieldString: return {kWordCoder, kCharCoder};
    case kFieldShape: return {kShapeCoder};
    default: return {kIntegerCoder};
    }
}

JQFieldEntry EntryFor(const JQFieldDescription& field, std::size_t position) {
    const auto coders = CodersFor(field.type);
    if (!field.compressor.empty() && std::ranges::find(coders, field.compressor) == coders.end())
        Refuse(L"The coder does not fit the field", field.name);
    JQFieldEntry entry;
    entry.key = static_cast<std::uint32_t>(position);
    entry.name = field.name;
    entry.alias = field.alias.empty() ? field.name : ToMapText(field.alias);
    entry.compressorName = field.compressor.empty() ? coders.front() : field.compressor;
    entry.compressorVersion = field.type == kFieldShape ? kLatestShapeVersion : 1;
    entry.fieldType = field.type;
    return entry;
}

/// The text as it will be decoded, since a block declares its decoded size.
std::string StoredText(const std::wstring& text, const JQFieldEntry& field) {
    std::string stored = ToMapText(text);
    if (field.compressorName == kWordCoder) {
        for (const std::string& word : SplitIntoWords(std::exchange(stored, {})))
            stored += stored.empty() ? word : ' ' + word;
    }
    if (stored.size() > kMaxTextLength || stored.find('\0') != stored.npos)
        Refuse(L"The text cannot be stored in the field", field.name);
    return stored;
}

struct ToCoderValue {
    JQValue operator()(std::monostate) const { return {}; }
    JQValue operator()(std::int32_t number) const { return number; }
    JQValue operator()(const std::string& text) const { return std::string_view(text); }
    JQValue operator()(const GeoObject& shape) const { return &shape; }
};

std::uint32_t DecodedLength(std::span<const JQValue> values) {
    std::size_t length = 0;
    for (const JQValue& value : values) {
        const auto text = std::get_if<std::string_view>(&value);
        length += text ? text->size() + 1 : sizeof(std::int32_t);
    }
    return static_cast<std::uint32_t>(length);
}

void AppendBlock(JQListWriter& list, const JQFieldEntry& field, std::span<const JQValue> values) {
    JQMemoryOutputStream output;
    BitWriter writer(output);
    CreateCompressor(field.compressorName, field.compressorVersion)->Compress(values, writer);
    writer.Flush();

    JQMiniBlockEntry entry;
    entry.header.coding = kCodedBlock;
    entry.header.decodedLength = DecodedLength(values);
    entry.rowCount = static_cast<std::uint32_t>(values.size());
    list.Append(std::move(entry), output.GetBytes());
}

} // namespace

JQTableWriter::JQTableWriter(std::string name, const std::vector<JQFieldDescription>& fields, const std::wstring& alias)
    : m_name(std::move(name)), m_alias(alias.empty() ? m_name : ToMapText(alias)) {
    if (fields.empty())
        Refuse(L"The table has no fields", m_name);
    for (const JQFieldDescription& field : fields)
        m_fields.push_back(EntryFor(field, m_fields.size()));
    m_oidField = FindOidField(m_fields);
    m_shapeField = FindShapeField(m_fields);
    if (m_oidField >= 0 && m_fields[m_oidField].compressorName != kIntegerCoder)
        throw JqException(L"OID Field should be INT type");
}

void JQTableWriter::AddRow(std::vector<JQCell> cells) {
    if (cells.size() != m_fields.size())
        Refuse(L"The row does not have the fields of the table", m_name);
    Row row;
    row.reserve(cells.size());
    for (JQCell& cell : cells)
        row.push_back(ToValue(std::move(cell), m_fields[row.size()]));
    m_rows.push_back(std::move(row));
}

JQTableWriter::Value JQTableWriter::ToValue(JQCell&& cell, const JQFieldEntry& field) {
    if (std::holds_alternative<std::monostate>(cell))
        return field.fieldType == kFieldString ? Value(std::string()) : Value();
    if (const auto text = std::get_if<std::wstring>(&cell); text && field.fieldType == kFieldString)
        return StoredText(*text, field);
    if (const auto shape = std::get_if<GeoObject>(&cell); shape && field.fieldType == kFieldShape)
        return std::move(*shape);
    const auto number = std::get_if<std::int32_t>(&cell);
    if (!number || *number == kNullInteger || field.compressorName != kIntegerCoder)
        Refuse(L"The value cannot be stored in the field", field.name);
    return *number;
}

void JQTableWriter::SetRowsPerBlock(std::uint32_t rows) {
    m_rowsPerBlock = std::clamp(rows, 1u, kMaxRowsInBlock);
}

const GeoObject* JQTableWriter::ShapeOf(const Row& row) const {
    const auto shape = std::get_if<GeoObject>(&row[m_shapeField]);
    return shape && !shape->IsEmpty() ? shape : nullptr;
}

void JQTableWriter::CheckOids() const {
    std::vector<std::int32_t> oids{0};
    for (const Row& row : m_rows) {
        const auto oid = std::get_if<std::int32_t>(&row[m_oidField]);
        oids.push_back(oid ? *oid : 0);
    }
    std::ranges::sort(oids);
    if (const auto twice = std::ranges::adjacent_find(oids); twice != oids.end())
        Refuse(L"OID " + std::to_wstring(*twice) + L" is null or repeated in the table", m_name);
}

std::vector<JQTableWriter::Block> JQTableWriter::Cut(const Block& rows) const {
    std::vector<Block> blocks;
    for (const Row* row : rows) {
        if (blocks.empty() || blocks.back().size() == m_rowsPerBlock)
            blocks.emplace_back();
        blocks.back().push_back(row);
    }
    return blocks;
}

std::vector<JQTableWriter::Block> JQTableWriter::CutByNeighbourhood(const Block& rows) const {
    Block placed, shapeless, sorted;
    std::vector<GeoRect> bounds;
    for (const Row* row : rows) {
        const GeoObject* shape = ShapeOf(*row);
        (shape ? placed : shapeless).push_back(row);
        if (shape)
            bounds.push_back(shape->GetBounds());
    }
    if (placed.empty())
        return Cut(rows);
    for (const std::size_t index : NeighbourhoodOrder(bounds))
        sorted.push_back(placed[index]);

    // No block may be without shapes.
    std::vector<Block> blocks = Cut(sorted);
    for (std::size_t i = 0; i < shapeless.size(); ++i)
        blocks[i % blocks.size()].push_back(shapeless[i]);
    return blocks;
}

JQTableWriter::Encoded JQTableWriter::Encode() const {
    if (m_oidField >= 0)
        CheckOids();
    Block rows;
    for (const Row& row : m_rows)
        rows.push_back(&row);
    const std::vector<Block> blocks = m_oidField >= 0 && m_shapeField >= 0 ? CutByNeighbourhood(rows) : Cut(rows);
    const auto tooLong = [](const Block& block) { return block.size() > kMaxRowsInBlock; };
    if (blocks.size() > kMaxBlocks || std::ranges::any_of(blocks, tooLong))
        Refuse(L"Too many rows in the table", m_name);

    JQListWriter fields;
    for (std::size_t field = 0; field < m_fields.size(); ++field)
        fields.Append(JQFieldEntry(m_fields[field]), EncodeField(field, blocks));
    return {fields.Finish(), EncodeMeta(), EncodeSpatialIndex(blocks)};
}

std::vector<std::uint8_t> JQTableWriter::EncodeField(std::size_t field, const std::vector<Block>& blocks) const {
    JQListWriter list;
    for (const Block& block : blocks) {
        std::vector<JQValue> values;
        for (const Row* row : block)
            values.push_back(std::visit(ToCoderValue(), (*row)[field]));
        AppendBlock(list, m_fields[field], values);
    }
    return list.Finish();
}

std::vector<std::uint8_t> JQTableWriter::EncodeMeta() const {
    const auto aliasSize = static_cast<std::uint32_t>(m_alias.size() + 1);
    JQMemoryOutputStream output;
    output.WriteNumber(std::array<std::uint8_t, kMetaAliasOffset>{});
    output.Write(m_alias.c_str(), aliasSize);
    output.Seek(0, kFromStart);
    output.WriteNumber(kMetaAliasOffset + aliasSize);
    output.Seek(kMetaRecordCountOffset, kFromStart);
    output.WriteNumber(static_cast<std::uint32_t>(m_rows.size()));
    return output.GetBytes();
}

std::vector<std::uint8_t> JQTableWriter::EncodeSpatialIndex(const std::vector<Block>& blocks) const {
    if (m_shapeField < 0)
        return {};
    JQMemoryOutputStream output;
    output.WriteNumber(static_cast<std::uint32_t>(blocks.size()));
    for (const Block& block : blocks) {
        GeoRect bounds;
        for (const Row* row : block) {
            if (const GeoObject* shape = ShapeOf(*row))
                bounds = Union(bounds, *shape);
        }
        output.WriteNumber(std::array{bounds.x1, bounds.y1, bounds.x2, bounds.y2});
    }
    return output.GetBytes();
}

} // namespace jqMap::jqcmp
