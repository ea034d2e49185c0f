#pragma once

#include "stat/files/collectors/StatCollector.h"

namespace ExtStat {

/// The program's own formats. `kFormats` has their schemas, in the same order.
enum class FormatType {
    Rubs,
    UICounters,
    OSVersion,
    DownloadBegin,
    Exclusive,
    SpecialOffers,
    SearchRoute,
    Orgs,
    Print
};

/// Hands out collectors and keeps them until it ends; those that nobody else holds are flushed then.
class StatCollectorFactoryBase {
public:
    StatCollectorFactoryBase() = default;
    StatCollectorFactoryBase(const StatCollectorFactoryBase&) = delete;
    StatCollectorFactoryBase& operator=(const StatCollectorFactoryBase&) = delete;

    /// A new collector at each call. Throws "invalid format id", and what XML2StatCollectorSchema throws.
    std::shared_ptr<StatCollector> PrepareCollector(const std::string& formatId, std::wstring_view schemaText);

    /// The one collector of that format. Throws "invalid format type".
    StatCollector& PrepareCollector(FormatType type);

    /// Never throws.
    void FlushAll();

private:
    std::vector<std::shared_ptr<StatCollector>> m_collectors;
    std::map<FormatType, StatCollector*> m_builtIn;
};

// The records that belong to no city. Failures are logged.

/// The name is in the ANSI code page.
void AddDownloadBeginRecord(StatCollectorFactoryBase& factory, const std::string& packageName);

/// Counts one start of the program, and writes it at once.
void AddOSVersionRecord(const std::wstring& systemVersion, const std::wstring& secondVersion = {});

} // namespace ExtStat
