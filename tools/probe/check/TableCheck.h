#pragma once

#include "data/storage/table_set.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

namespace Probe {

class Findings;

/// Reads tables and indexes in full, as the schema describes them.
class TableCheck {
public:
    /// References lead into these tables, also those of the quick data.
    TableCheck(const VeskData::table_set& referents, Findings& findings)
        : m_referents(referents), m_findings(findings) {}

    /// Returns the number of rows of a table, or of keys of an index. Each column has at most one finding; what makes
    /// the whole part useless is thrown.
    std::uint32_t CheckPart(const VeskData::table_set& tables, std::string_view name);

private:
    std::uint32_t CheckTable(const VeskData::table_set& tables, const VeskData::table_schema& schema);
    void CheckColumn(std::string_view name, const VeskData::table_base& table, const VeskData::column_schema& schema);
    std::uint32_t CheckIndex(const VeskData::table_set& tables, const VeskData::index_schema& schema);
    /// Any number will do for an empty table name.
    void CheckReference(std::string_view table, std::uint32_t row);

    const VeskData::table_set& m_referents;
    Findings& m_findings;
    std::map<std::string_view, std::uint32_t> m_rowCounts;
};

} // namespace Probe
