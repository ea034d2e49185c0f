#include "stat/files/formats/OrgStatFile.h"

#include "core/file/Compressed.h"
#include "core/file/CompressedWriter.h"
#include "stat/files/Quietly.h"
#include "stat/files/formats/Envelope.h"

using namespace Tesvil;

namespace Stat {
namespace {

constexpr std::string_view kOldMagic = "#VS:O:v1#";
constexpr std::string_view kNewMagic = "#VS:O:v2#";

void Require(bool condition, const std::string& fault) {
    if (!condition)
        throw std::runtime_error("OrgStatFile: " + fault);
}

void Add(OrgStatFile::Counters& sums, const OrgStatFile::Counters& counters) {
    std::ranges::transform(sums, counters, sums.begin(), std::plus());
}

/// Keeps the records before one that cannot be read.
void ReadRecords(std::string_view stored, OrgStatFile::DataBlock& block) {
    Quietly([&] {
        for (memory_cursor cursor(WithoutChecksum(stored).value_or("")); !cursor.at_end();) {
            const std::uint32_t key = read_compressed_integral(cursor);
            OrgStatFile::Counters counters;
            for (std::uint32_t& counter : counters)
                counter = read_compressed_integral(cursor);
            Add(block.records[key], counters);
        }
    });
}

std::string WriteRecords(const OrgStatFile::DataBlock& block) {
    std::string bytes;
    for (const auto& [key, counters] : block.records) {
        append_compressed_integral(bytes, key);
        for (const std::uint32_t counter : counters)
            append_compressed_integral(bytes, counter);
    }
    return WithChecksum(bytes);
}

} // namespace

void OrgStatFile::DataBlock::Merge(const DataBlock& other) {
    for (const auto& [key, counters] : other.records)
        Add(records[key], counters);
}

OrgStatFile OrgStatFile::Load(std::string_view bytes) {
    OrgStatFile file;
    if (bytes.empty())
        return file;
    Require(bytes.starts_with(kOldMagic), "invalid magic");
    const auto envelope = OpenEnvelope(bytes.substr(kOldMagic.size()));
    Require(envelope.has_value(), "invalid data");
    const auto payload = WithoutChecksum(envelope->header);
    Require(payload.has_value(), "invalid header");

    memory_cursor data(envelope->data);
    for (memory_cursor header(*payload); !header.at_end();) {
        DataBlock block{read_wide_string(header), std::string(read_byte_string(header))};
        const std::uint32_t size = read_compressed_integral(header);
        Require(size >= kChecksumSize && size <= data.remaining(), "invalid header data");
        ReadRecords(as_text(data.take(size)), block);
        file.m_blocks.push_back(std::move(block));
    }
    Require(data.at_end(), "invalid header data");
    return file;
}

void OrgStatFile::MergeFile(const OrgStatFile& other) {
    for (const DataBlock& block : other.m_blocks) {
        const auto same = std::ranges::find_if(
            m_blocks, [&](const DataBlock& own) { return own.name == block.name && own.text == block.text; });
        if (same == m_blocks.end())
            m_blocks.push_back(block);
        else
            same->Merge(block);
    }
}

std::string OrgStatFile::Save(std::wstring_view metadata) const {
    std::string payload, data;
    append_wide_string(payload, metadata);
    for (const DataBlock& block : m_blocks) {
        const std::string stored = WriteRecords(block);
        append_wide_string(payload, block.name);
        append_byte_string(payload, block.text);
        append_compressed_integral(payload, stored.size());
        data += stored;
    }
    return MakeEnvelope(kNewMagic, payload, data);
}

} // namespace Stat
