#include "stat/counting/StatCollectorFactory.h"

namespace ExtStat {
namespace {
constexpr DWORD kFlushPeriod = 3'600'000;
}

StatCollectorFactory::StatCollectorFactory(VeskMessageLoopImitation& loop)
    : m_registration(loop, this), m_alarm(kFlushPeriod + 1) {}

StatCollectorFactory::~StatCollectorFactory() {
    FlushAll();
}

BOOL StatCollectorFactory::OnIdle() {
    if (GetTickCount() - m_lastFlush > kFlushPeriod) {
        FlushAll();
        m_lastFlush = GetTickCount();
        m_alarm.Restart();
    }
    return FALSE;
}

} // namespace ExtStat
