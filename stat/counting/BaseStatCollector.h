#pragma once

#include "api/util/VeskMessageLoopImitation.h"
#include "platform/sync/Time.h"
#include "platform/windows/InputHook.h"
#include "stat/counting/IdleAlarm.h"

class City;

/// Counts one run of a city, and the time for which the user works with it: from input to input, without the pauses of
/// a minute or more. It writes every hour and when it ends, and never throws.
class BaseStatCollector final : private CIdleHandler {
public:
    explicit BaseStatCollector(City& city);
    BaseStatCollector(const BaseStatCollector&) = delete;
    BaseStatCollector& operator=(const BaseStatCollector&) = delete;
    ~BaseStatCollector();

    // Between these the frame that has this loop is the active window.
    void Start(VeskMessageLoopImitation& loop);
    void Stop();

    /// What cannot be written stays for the next time.
    void WriteUsage();

private:
    BOOL OnIdle() override;
    bool OnInput(const MSG& message);

    void RegisterActivity();
    void ClosePeriod();
    void UpdateUsageFile();

    City& m_city;
    /// Set while started.
    std::weak_ptr<VeskMessageLoopImitation> m_loop;
    /// The ribbon's fields take their keys out of the loop before its filters.
    std::optional<InputHook> m_hook;
    SYSTEMTIME m_startTime{};

    DWORD m_lastWrite = GetTickCount();
    DWORD m_periodStart = m_lastWrite;
    DWORD m_lastActivity = m_lastWrite;
    ExtStat::IdleAlarm m_alarm;

    int m_pendingRuns = 1;
    /// Below 0 after more than was there has been written by rounding.
    int m_activeSeconds = 0;
};
