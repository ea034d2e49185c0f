#include "stat/files/collectors/StatCollector.h"

#include "core/Exceptions.h"
#include "core/file/Crc32.h"
#include "stat/files/Quietly.h"
#include "stat/files/StatDirs.h"
#include "stat/files/formats/FileNames.h"
#include "stat/files/formats/SharedFiles.h"
#include "stat/files/formats/StatFile.h"

using namespace Stat;
using Stat::ExtStat::StatFile;

namespace ExtStat {
namespace {

/// A file above the first size takes no further tables, and one of the second no further records.
constexpr std::uint32_t kLargestForNewTables = 1 << 20;
constexpr std::uint32_t kFullSize = 5 << 20;

/// With the checksum of the format's id in base 36.
std::wstring FilePrefix(const std::string& formatId) {
    constexpr std::wstring_view kDigits = L"0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ";
    std::wstring digits;
    std::uint32_t rest = Tesvil::crc32::of(Stat::ExtStat::FoldedFormatId(formatId));
    do
        digits.insert(digits.begin(), kDigits[rest % kDigits.size()]);
    while ((rest /= kDigits.size()) != 0);
    return kTablePrefix + digits + L'_';
}

struct Target {
    HeldFile file;
    StatFile content;
};

std::optional<Target> TryExisting(const std::wstring& path, const StatFile& format, const FieldSet& tableKey) try {
    auto file = TryHold(path);
    if (!file || file->Size() >= kFullSize)
        return std::nullopt;
    StatFile content = StatFile::Load(file->ReadAll());
    if (!content.IsCompatible(format) || (file->Size() > kLargestForNewTables && !content.HasTable(tableKey)))
        return std::nullopt;
    return Target{std::move(*file), std::move(content)};
} catch (const std::runtime_error&) {
    return std::nullopt;
}

std::optional<Target> FindTarget(const StatFile& format, const FieldSet& tableKey) {
    const std::wstring folder = UpdateUtil::GetStatDir(), prefix = FilePrefix(format.GetFormatId());
    for (const std::wstring& path : ListFiles(folder, prefix + L'*' + kTableSuffix))
        if (auto target = TryExisting(path, format, tableKey))
            return target;
    if (auto file = CreateNumberedFile(folder, prefix, kTableSuffix))
        return Target{std::move(*file), format};
    return std::nullopt;
}

} // namespace

StatTable::StatTable(std::string formatId, FieldSet key, CommonAttributeFieldSet schema)
    : m_formatId(std::move(formatId)), m_key(std::move(key)), m_schema(std::move(schema)) {}

StatTable::~StatTable() {
    Quietly([this] { Flush(); });
}

DoubleFieldSet StatTable::NewRecord() const {
    return {FieldSet(m_schema.recordId), FieldSet(m_schema.recordContent)};
}

void StatTable::AddRecord(const IFieldSet& record) {
    const FieldSet* key = record.FindSection(m_schema.recordId);
    const FieldSet* content = record.FindSection(m_schema.recordContent);
    if (!key || !content)
        throw Tesvil::exception("invalid field set");
    if (const auto [stored, isNew] = m_records.try_emplace(*key, *content); !isNew)
        stored->second.Aggregate(*content);
}

void StatTable::AddRecord(TaggedValues values) {
    DoubleFieldSet record = NewRecord();
    for (const auto& [tag, value] : values)
        record.SetValue(tag, value);
    AddRecord(record);
}

void StatTable::Flush() {
    if (m_records.empty())
        return;
    auto target = FindTarget(StatFile(m_formatId, m_schema), m_key);
    if (!target)
        return;
    for (const auto& [key, content] : m_records)
        target->content.AddRecord(m_key, key, content);
    Replace(std::move(target->file), target->content.Save());
    m_records.clear();
}

StatCollector::StatCollector(std::string formatId, CommonAttributeFieldSet schema)
    : m_formatId(std::move(formatId)), m_schema(std::move(schema)) {}

StatCollector::~StatCollector() {
    Flush();
}

const std::shared_ptr<StatTable>& StatCollector::GetTable(const IFieldSet& key) {
    const FieldSet* fields = key.FindSection(m_schema.tableId);
    if (!fields)
        throw Tesvil::exception("invalid field attrubutes");
    std::shared_ptr<StatTable>& table = m_tables[*fields];
    if (!table)
        table = std::make_shared<StatTable>(m_formatId, *fields, m_schema);
    return table;
}

void StatCollector::Flush() {
    for (const auto& entry : m_tables)
        Quietly([&] { entry.second->Flush(); });
}

} // namespace ExtStat
