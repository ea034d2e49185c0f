#pragma once

#include "core/com/COMWeakPtr.h"
#include "stat/files/fields/Schema.h"

#include <map>

// Counts on their way to the statistics folder. Each object is for one thread, and flushes quietly when it ends.

namespace ExtStat {

using Stat::ExtStat::CommonAttributeFieldSet;
using Stat::ExtStat::DoubleFieldSet;
using Stat::ExtStat::FieldSet;
using Stat::ExtStat::IFieldSet;

using TaggedValues = std::initializer_list<std::pair<std::wstring_view, Variant>>;

/// The records of one format under one table key, mostly one issue of one city.
class StatTable {
public:
    StatTable(std::string formatId, FieldSet key, CommonAttributeFieldSet schema);
    StatTable(const StatTable&) = delete;
    StatTable& operator=(const StatTable&) = delete;
    ~StatTable();

    DoubleFieldSet NewRecord() const;

    /// Merges a copy with the record of the same key. Throws "invalid field set" for a record of another format.
    void AddRecord(const IFieldSet& record);
    /// A new record with these values.
    void AddRecord(TaggedValues values);

    /// Moves the records into a table file. They stay when no file can be had, and when the saving throws.
    void Flush();

    /// The object that plug-ins know it by, while one holds that.
    VeskCOMUtil::COMWeakPtr apiObject;

private:
    const std::string m_formatId;
    const FieldSet m_key;
    const CommonAttributeFieldSet m_schema;
    std::map<FieldSet, FieldSet> m_records;
};

/// The tables of one format.
class StatCollector {
public:
    StatCollector(std::string formatId, CommonAttributeFieldSet schema);
    StatCollector(const StatCollector&) = delete;
    StatCollector& operator=(const StatCollector&) = delete;
    ~StatCollector();

    FieldSet NewTableKey() const { return FieldSet(m_schema.tableId); }

    /// Made on first request, with a copy of the key. Throws "invalid field attrubutes" for a key of another format.
    const std::shared_ptr<StatTable>& GetTable(const IFieldSet& key);

    /// A table that fails is logged, and keeps its records.
    void Flush();

    VeskCOMUtil::COMWeakPtr apiObject;

private:
    const std::string m_formatId;
    const CommonAttributeFieldSet m_schema;
    std::map<FieldSet, std::shared_ptr<StatTable>> m_tables;
};

} // namespace ExtStat
