#pragma once

#include "api/idl/VeskHStat.h"
#include "platform/objects/ComPtr.h"

#include <memory>

namespace ExtStat {

class StatCollector;

/// The collector as plug-ins see it: the same object while one of them holds it. It may outlive the view.
ComPtr<VeskHStat::IStatCollector> GetCOMObject(const std::shared_ptr<StatCollector>& collector);

} // namespace ExtStat
