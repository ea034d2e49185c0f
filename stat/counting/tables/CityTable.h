#pragma once

#include "stat/files/collectors/StatCollectorFactoryBase.h"

class BaseViewThreadContext;

namespace ExtStat {

/// The format's table for the view's city and issue. Null when the city has no statistics code, and after a failure,
/// which is logged.
std::shared_ptr<StatTable> GetCityTable(BaseViewThreadContext& context, FormatType format);

} // namespace ExtStat
