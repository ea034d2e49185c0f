#pragma once

#include "platform/sync/Time.h"
#include "platform/windows/WindowObject.h"

/// Calls back when another day has begun: at midnight, or within a minute after the computer has woken up or its clock
/// or time zone was set.
class DateWatch final : WindowObject {
public:
    explicit DateWatch(std::function<void()> changed);

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void AwaitMidnight(const SYSTEMTIME& now);

    std::function<void()> m_changed;
    SYSTEMTIME m_seen{};
};
