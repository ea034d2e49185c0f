#include "stat/files/formats/StatFile.h"

#include "core/Exceptions.h"
#include "core/file/Compressed.h"
#include "core/file/CompressedWriter.h"
#include "core/text/Replace.h"
#include "stat/files/Quietly.h"
#include "stat/files/formats/Envelope.h"

using namespace Tesvil;

namespace Stat::ExtStat {
namespace {

constexpr std::string_view kMagic = "#VS:X:v1#";

[[noreturn]] void ThrowWrongFile() {
    throw Tesvil::exception("wrong file");
}

std::string BytesOf(const FieldSet& fields) {
    std::string bytes;
    fields.Write(bytes);
    return bytes;
}

CommonAttributeFieldSet ReadSchema(memory_cursor& header) try {
    return XML2StatCollectorSchema(read_wide_string(header));
} catch (const std::runtime_error&) {
    ThrowWrongFile();
}

} // namespace

StatFile::StatFile(std::string formatId, CommonAttributeFieldSet schema)
    : m_formatId(std::move(formatId)), m_schema(std::move(schema)) {}

StatFile StatFile::Load(std::string_view bytes) {
    memory_cursor file(bytes);
    if (as_text(file.take(kMagic.size())) != kMagic)
        ThrowWrongFile();
    const auto envelope = OpenEnvelope(as_text(file.rest()));
    const auto payload = envelope ? WithoutChecksum(envelope->header) : std::nullopt;
    if (!payload)
        ThrowWrongFile();

    memory_cursor header(*payload);
    const std::string formatId(read_byte_string(header));
    if (!IsValidFormatId(formatId))
        throw Tesvil::exception("nonvalid format id in file");
    StatFile loaded(formatId, ReadSchema(header));
    // No checksum guards the size of the data, so the blocks are sought up to the file's end.
    loaded.ReadBlocks(header, bytes.substr(envelope->data.data() - bytes.data()));
    return loaded;
}

void StatFile::ReadBlocks(memory_cursor directory, std::string_view data) {
    while (!directory.at_end()) {
        const FieldSet key(m_schema.tableId, directory);
        const std::size_t size = read_compressed_integral(directory);
        if (size < kChecksumSize || size > data.size())
            return;
        if (const auto records = WithoutChecksum(data.substr(0, size)))
            m_blocks.push_back({key, BytesOf(key), std::string(*records)});
        data.remove_prefix(size);
    }
}

bool StatFile::IsCompatible(const StatFile& other) const {
    return FoldedFormatId(m_formatId) == FoldedFormatId(other.m_formatId) && m_schema == other.m_schema;
}

bool StatFile::HasTable(const FieldSet& tableKey) const {
    return std::ranges::count(m_blocks, BytesOf(tableKey), &StatDataBlock::keyBytes) != 0;
}

void StatFile::AddRecord(const FieldSet& tableKey, const FieldSet& recordKey, const FieldSet& content) {
    const std::string keyBytes = BytesOf(tableKey);
    auto block = std::ranges::find(m_blocks, keyBytes, &StatDataBlock::keyBytes);
    if (block == m_blocks.end())
        block = m_blocks.insert(block, {tableKey, keyBytes});
    Parsed(*block).Add(recordKey, content);
}

bool StatFile::Merge(StatFile other) {
    if (!IsCompatible(other))
        return false;
    other.VisitRecords(std::bind_front(&StatFile::AddRecord, this));
    return true;
}

void StatFile::VisitRecords(const Visitor& visit) {
    for (StatDataBlock& block : m_blocks)
        for (const Record& record : Parsed(block).records)
            visit(block.key, record.key, record.content);
}

std::string StatFile::Save(std::wstring headerText) const {
    if (m_blocks.empty())
        return {};
    ReplaceAll(headerText, kSchemaMarker, m_schema.ToXml());

    std::string payload, data;
    append_byte_string(payload, m_formatId);
    append_wide_string(payload, headerText);
    for (const StatDataBlock& block : m_blocks) {
        const std::string stored = WithChecksum(block.Bytes());
        payload += block.keyBytes;
        append_compressed_integral(payload, stored.size());
        data += stored;
    }
    return MakeEnvelope(kMagic, payload, data);
}

StatFile::StatDataBlock& StatFile::Parsed(StatDataBlock& block) const {
    const std::string bytes = std::exchange(block.unparsed, {});
    const bool isSound = Quietly([&] {
        for (memory_cursor cursor(bytes); !cursor.at_end();) {
            const FieldSet key(m_schema.recordId, cursor), content(m_schema.recordContent, cursor);
            if (cursor.position() == 0)
                throw Tesvil::exception("data in a block whose records take no bytes");
            block.Add(key, content);
        }
    });
    if (!isSound)
        block = {block.key, block.keyBytes};
    return block;
}

void StatFile::StatDataBlock::Add(const FieldSet& recordKey, const FieldSet& content) {
    const auto [place, isNew] = placeOfKey.try_emplace(BytesOf(recordKey), records.size());
    if (isNew)
        records.push_back({recordKey, content});
    else
        records[place->second].content.Aggregate(content);
}

std::string StatFile::StatDataBlock::Bytes() const {
    std::string bytes = unparsed;
    for (const Record& record : records) {
        record.key.Write(bytes);
        record.content.Write(bytes);
    }
    return bytes;
}

} // namespace Stat::ExtStat
