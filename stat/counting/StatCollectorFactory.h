#pragma once

#include "api/util/VeskMessageLoopImitation.h"
#include "stat/files/collectors/StatCollectorFactoryBase.h"

namespace ExtStat {

/// A view's collectors, which are also flushed at the first idle moment after each hour.
class StatCollectorFactory final : public StatCollectorFactoryBase, private CIdleHandler {
public:
    explicit StatCollectorFactory(VeskMessageLoopImitation& loop);
    ~StatCollectorFactory();

private:
    BOOL OnIdle() override;

    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    DWORD m_lastFlush = GetTickCount();
};

} // namespace ExtStat
