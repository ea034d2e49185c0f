#pragma once

#include "platform/Types.h"
#include "stat/files/StatDirs.h"

namespace Stat::ExtStat {

/// Takes packages to the server.
class IStatSender {
public:
    enum class Answer { Taken, Refused, Silence };

    /// What it throws is a silence too. The last two are those of PackStatistics.
    virtual Answer Send(const std::wstring& name, std::string_view bytes, bool useOldRequest, HANDLE stopEvent) = 0;

protected:
    ~IStatSender() = default;
};

/// Sends the packages that wait in the upload folder, the newest first, then packs what the statistics folder holds and
/// sends that. Nothing more is sent after the first that the server doesn't take. After its silence nothing is packed
/// either, nor after a refusal while ten packages wait. It never throws, and loses no count: what is busy, damaged or
/// not sent stays for a later run. Programs may count meanwhile, and other runs go on.
void PackStatistics(IStatSender& sender, const StatDirs& folders, HANDLE stopEvent, bool useOldRequest);

} // namespace Stat::ExtStat
