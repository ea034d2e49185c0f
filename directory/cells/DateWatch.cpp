#include "directory/cells/DateWatch.h"

#include "platform/windows/Messages.h"

#include <algorithm>
#include <tuple>

namespace {

SYSTEMTIME LocalTime() {
    SYSTEMTIME now;
    GetLocalTime(&now);
    return now;
}

auto DateOf(const SYSTEMTIME& time) {
    return std::tuple(time.wYear, time.wMonth, time.wDay);
}

} // namespace

DateWatch::DateWatch(std::function<void()> changed) : m_changed(std::move(changed)), m_seen(LocalTime()) {
    Create({.parent = HWND_MESSAGE});
    AwaitMidnight(m_seen);
}

LRESULT DateWatch::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return WindowObject::OnMessage(message, wParam, lParam);

    const SYSTEMTIME now = LocalTime();
    AwaitMidnight(now);
    if (DateOf(std::exchange(m_seen, now)) != DateOf(now))
        m_changed();
    return 0;
}

/// Looks each minute, for a timer stands still while the computer sleeps.
void DateWatch::AwaitMidnight(const SYSTEMTIME& now) {
    constexpr int kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
    const int untilMidnight = kDay - now.wHour * kHour - now.wMinute * kMinute - now.wSecond;
    SetTimer(Handle(), 1, std::min(untilMidnight, kMinute) * 1000, nullptr);
}
