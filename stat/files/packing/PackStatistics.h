#pragma once

#include "platform/Types.h"
#include "stat/files/StatDirs.h"

namespace Stat::ExtStat {

/// Takes packages to the server.
class IStatSender {
public:
    /// True only when the server has the package; it may also throw. The last two are those of PackStatistics.
    virtual bool Send(const std::wstring& name, std::string_view bytes, bool useOldRequest, HANDLE stopEvent) = 0;

protected:
    ~IStatSender() = default;
};

/// Sends the packages that wait in the upload folder, then packs what the statistics folder holds and sends that. The
/// first package that the server does not take ends the run, so they never pile up. It never throws, and loses no
/// count: what is busy, damaged or not sent stays for a later run. Programs may count meanwhile, and other runs go on.
void PackStatistics(IStatSender& sender, const StatDirs& folders, HANDLE stopEvent, bool useOldRequest);

} // namespace Stat::ExtStat
