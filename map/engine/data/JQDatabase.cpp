#include "map/engine/data/JQDatabase.h"

#include "map/engine/data/JQBlockCache.h"
#include "map/engine/data/JQDBReader.h"
#include "map/engine/data/MapText.h"
#include "map/engine/data/stream/JQFileInputStream.h"
#include "map/engine/data/stream/JQMemoryStream.h"
#include "map/engine/data/stream/JQViewInputStream.h"

#include <algorithm>

namespace jqMap::jqcmp {

JQDatabase::JQDatabase(std::wstring path) : m_path(std::move(path)) {}

JQDatabase::~JQDatabase() = default;

void JQDatabase::Open(const std::wstring& path, std::uint32_t offset) {
    if (!path.empty() && path != m_path) {
        Close();
        m_path = path;
    }
    if (!IsOpen())
        ReadDirectory(std::make_unique<JQFileInputStream>(m_path), offset);
}

void JQDatabase::OpenFromFile(std::FILE* file, std::uint32_t offset) {
    ReadDirectory(std::make_unique<JQFileInputStream>(file), offset);
}

void JQDatabase::OpenFromMemory(std::vector<std::uint8_t> bytes) {
    ReadDirectory(std::make_unique<JQMemoryInputStream>(std::move(bytes)));
}

void JQDatabase::OpenFromView(const Tesvil::file_view& view) {
    ReadDirectory(std::make_unique<JQViewInputStream>(view));
}

void JQDatabase::ReadDirectory(std::unique_ptr<IDataInputStream> input, std::uint32_t offset) {
    Close();
    if (offset != 0)
        input = std::make_unique<JQLimitedInputStream>(std::move(input), offset, JQLimitedInputStream::kToEnd);
    m_directory = std::make_unique<JQDBFileReader>(std::move(input));
    for (const JQFileEntry& entry : m_directory->GetEntries()) {
        if (entry.kind == kTableEntry)
            m_tables.push_back(std::make_unique<JQDBTable>(this, entry));
    }
}

void JQDatabase::Close() {
    m_tables.clear();
    m_directory.reset();
}

const JQDBFileReader& JQDatabase::Directory() const {
    if (!IsOpen())
        throw JqException(L"Database not open");
    return *m_directory;
}

JQDBTable* JQDatabase::FindTable(std::string_view name, bool byName, int* index) const {
    Directory();
    for (int position = 0; position < std::ssize(m_tables); ++position) {
        JQDBTable& table = *m_tables[position];
        if (!SameMapName(byName ? table.GetName() : table.GetAlias(), name))
            continue;
        if (index)
            *index = position;
        return &table;
    }
    return nullptr;
}

std::unique_ptr<IDataInputStream> JQDatabase::OpenEntry(std::string_view name, JQEntryHeader* header) const {
    const int index = Directory().Find(name);
    if (index < 0)
        return nullptr;
    if (header)
        *header = Directory().GetEntries()[index].header;
    return Directory().OpenAt(index);
}

std::optional<std::vector<std::uint8_t>> JQDatabase::ReadEntry(std::string_view name) const {
    const auto input = OpenEntry(name);
    if (!input)
        return std::nullopt;
    return input->ReadToEnd();
}

GeoRect JQDatabase::GetExtent() const {
    GeoRect extent;
    for (const auto& table : m_tables) {
        table->Open();
        extent = Union(extent, table->GetExtent());
    }
    return extent;
}

void JQDatabase::Trim(std::size_t budget) {
    std::vector<JQCachedBlock*> blocks;
    for (const auto& table : m_tables)
        if (table->IsOpen())
            table->Cache().CollectDecoded(blocks);
    // While nothing is read, the picture on the screen stays the last that was drawn.
    if (std::ranges::count(blocks, 0u, &JQCachedBlock::age) == 0)
        return;

    std::ranges::sort(blocks, {}, &JQCachedBlock::age);
    std::size_t size = 0;
    for (JQCachedBlock* block : blocks) {
        size += block->decoded->GetMemorySize();
        if (block->age++ > 0 && size > budget)
            block->decoded.reset();
    }
}

} // namespace jqMap::jqcmp
