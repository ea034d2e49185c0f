#pragma once

#include "stat/files/formats/BdUsage.h"

namespace Stat::ExtStat {

/// Merges the usage into a usage file of the statistics folder that is free and sound, or else into a new one.
/// When it throws, nothing was written.
void AddToUsageFile(const BdUsage& usage);

} // namespace Stat::ExtStat
