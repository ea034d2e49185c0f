#pragma once

#include "api/util/LoopRegistration.h"
#include "stat/counting/IdleAlarm.h"
#include "stat/files/collectors/StatCollectorFactoryBase.h"

namespace ExtStat {

/// A view's collectors, which are also flushed at the first idle moment after each hour. When it ends it flushes
/// them all, also those that a plug-in still holds.
class StatCollectorFactory final : public StatCollectorFactoryBase, private CIdleHandler {
public:
    explicit StatCollectorFactory(VeskMessageLoopImitation& loop);
    ~StatCollectorFactory();

private:
    BOOL OnIdle() override;

    IdleRegistration m_registration;
    DWORD m_lastFlush = GetTickCount();
    IdleAlarm m_alarm;
};

} // namespace ExtStat
