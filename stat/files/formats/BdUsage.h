#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Stat::ExtStat {

/// How much one issue of one city was used. Dates are texts such as "2010.3.7".
struct UsageRecord {
    std::int32_t runCount = 0;
    /// In minutes.
    std::int32_t activity = 0;
    std::string firstRun;
    std::string lastRun;
};

/// The content of a usage file.
struct BdUsage {
    /// By the city's name, then by the issue's date.
    std::map<std::string, std::map<std::string, UsageRecord>> cities;

    /// Does nothing when the city has a record of that issue. Throws for an empty name and for texts that XML cannot
    /// hold: they would spoil the document for all cities.
    void AddRecord(const std::string& city, const std::string& issueDate, const UsageRecord& record);
    /// Adds up the records of the same issues.
    void Merge(const BdUsage& other);
};

/// Throws Tesvil::exception, which names the path and the fault.
BdUsage ReadUsageXml(std::string_view bytes, const std::wstring& path);

/// The metadata is given for the document that is sent.
std::string WriteUsageXml(const BdUsage& usage, std::wstring_view metadata = {});

} // namespace Stat::ExtStat
