#include "update/engine/catalog/BackgroundThreads.h"

#include "update/engine/StorePaths.h"
#include "update/protocol/Stopping.h"
#include "update/settings/Schedule.h"

namespace UpdateUtil {
namespace {

constexpr DWORD kPauseBeforeFirstCheck = 60'000;
constexpr DWORD kPauseBetweenChecks = 1'200'000;

} // namespace

AutoUpdateReminder::AutoUpdateReminder(std::function<void()> onCheckDue)
    : m_onCheckDue(std::move(onCheckDue)), m_thread([this] { Run(); }) {
    m_thread.Start();
}

void AutoUpdateReminder::Run() const {
    for (DWORD pause = kPauseBeforeFirstCheck;; pause = kPauseBetweenChecks) {
        PauseUnlessStopped(pause, m_thread.GetStopEvent());
        if (RegistryHelper::IsUpdateCheckDue())
            m_onCheckDue();
    }
}

namespace Helpers {

LazyDirectoryWatcherThread::LazyDirectoryWatcherThread(std::function<void()> onChange)
    : m_onChange(std::move(onChange)), m_thread([this] { Run(); }),
      m_waiter(GetInstalledDir(), m_thread.GetStopEvent()) {
    m_thread.Start();
}

void LazyDirectoryWatcherThread::Run() {
    while (m_waiter.WaitForSettledChange())
        m_onChange();
}

} // namespace Helpers
} // namespace UpdateUtil
