#include "stat/counting/StatCollectorFactory.h"

namespace ExtStat {
namespace {
constexpr DWORD kFlushPeriod = 3'600'000;
}

StatCollectorFactory::StatCollectorFactory(VeskMessageLoopImitation& loop) : m_loop(loop.GetWeak()) {
    loop.AddIdleHandler(this);
}

StatCollectorFactory::~StatCollectorFactory() {
    if (const auto loop = m_loop.lock())
        loop->RemoveIdleHandler(this);
}

BOOL StatCollectorFactory::OnIdle() {
    if (GetTickCount() - m_lastFlush > kFlushPeriod) {
        FlushAll();
        m_lastFlush = GetTickCount();
    }
    return FALSE;
}

} // namespace ExtStat
