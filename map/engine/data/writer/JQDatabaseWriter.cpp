#include "map/engine/data/writer/JQDatabaseWriter.h"

#include "core/file/Bytes.h"
#include "map/engine/data/JqException.h"
#include "map/engine/data/MapText.h"

namespace jqMap::jqcmp {

void JQDatabaseWriter::AddEntry(const std::string& name, std::span<const std::uint8_t> data) {
    Add(name, kPlainEntry, data);
}

void JQDatabaseWriter::AddEntry(const std::string& name, std::string_view data) {
    AddEntry(name, Tesvil::as_bytes(data));
}

void JQDatabaseWriter::AddTable(const JQTableWriter& table) {
    const JQTableWriter::Encoded encoded = table.Encode();
    Add(table.GetName(), kTableEntry, encoded.fields);
    AddEntry(table.GetName() + kMetaSuffix, encoded.meta);
    if (!encoded.spatialIndex.empty())
        AddEntry(table.GetName() + kSpatialIndexSuffix, encoded.spatialIndex);
}

void JQDatabaseWriter::Add(const std::string& name, std::uint16_t kind, std::span<const std::uint8_t> data) {
    if (data.empty())
        throw JqException(L"Empty entry: " + FromMapText(name));
    if (!m_names.insert(name).second)
        throw JqException(L"Entry written twice: " + FromMapText(name));
    JQFileEntry entry;
    entry.name = name;
    entry.kind = kind;
    m_directory.Append(std::move(entry), data);
}

} // namespace jqMap::jqcmp
