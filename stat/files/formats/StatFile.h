#pragma once

#include "stat/files/fields/Schema.h"

#include <functional>
#include <unordered_map>

namespace Stat::ExtStat {

/// Stands for the schema in the header text of a table file.
constexpr wchar_t kSchemaMarker[] = L"$$DATA_STRUCTURE$$";

/// The content of a table file: the records of one format, in a block for each table. A damaged block counts as empty.
class StatFile {
public:
    using Visitor = std::function<void(const FieldSet& tableKey, const FieldSet& recordKey, const FieldSet& content)>;

    /// Without records.
    StatFile(std::string formatId, CommonAttributeFieldSet schema);

    /// Throws std::runtime_error, mostly "wrong file".
    static StatFile Load(std::string_view bytes);

    const std::string& GetFormatId() const { return m_formatId; }
    const CommonAttributeFieldSet& GetSchema() const { return m_schema; }
    bool IsCompatible(const StatFile& other) const;
    bool HasTable(const FieldSet& tableKey) const;

    /// Merges with the record that is stored under the same keys, if there is one.
    void AddRecord(const FieldSet& tableKey, const FieldSet& recordKey, const FieldSet& content);
    /// False, and nothing is merged, unless the two are compatible.
    bool Merge(StatFile other);

    /// In the order of the file.
    void VisitRecords(const Visitor& visit);

    /// The file's bytes, with the schema in place of each marker of the header text. Empty without blocks.
    std::string Save(std::wstring headerText = kSchemaMarker) const;

private:
    struct Record {
        FieldSet key;
        FieldSet content;
    };

    /// Keys are told apart by their bytes, so times that are stored as one second are one key.
    struct StatDataBlock {
        FieldSet key;
        std::string keyBytes;
        /// The records as they were stored, until they are needed.
        std::string unparsed;
        std::vector<Record> records;
        std::unordered_map<std::string, std::size_t> placeOfKey;

        void Add(const FieldSet& recordKey, const FieldSet& content);
        std::string Bytes() const;
    };

    void ReadBlocks(Tesvil::memory_cursor directory, std::string_view data);
    StatDataBlock& Parsed(StatDataBlock& block) const;

    std::string m_formatId;
    CommonAttributeFieldSet m_schema;
    std::vector<StatDataBlock> m_blocks;
};

} // namespace Stat::ExtStat
