#include "update/engine/catalog/BackgroundThreads.h"

#include "update/engine/StorePaths.h"
#include "update/protocol/Stopping.h"

namespace UpdateUtil {
namespace {

constexpr DWORD kPauseBeforeFirstCheck = 60'000;
constexpr DWORD kPauseBetweenChecks = 1'200'000;

} // namespace

AutoUpdateReminder::AutoUpdateReminder(std::function<void()> onTime)
    : m_onTime(std::move(onTime)), m_thread([this] { Run(); }) {
    m_thread.Start();
}

void AutoUpdateReminder::Run() const {
    for (DWORD pause = kPauseBeforeFirstCheck;; pause = kPauseBetweenChecks) {
        PauseUnlessStopped(pause, m_thread.GetStopEvent());
        m_onTime();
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
