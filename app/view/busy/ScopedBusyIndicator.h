#pragma once

#include "platform/Types.h"

class BusyIndicator;

// The guards of the busy indicator, which BaseViewThreadContext::GetBusyIndicator hands out. Any thread may hold them,
// and they nest.

/// The indicator shows, with its middle at the outermost guard's point of the screen, until the last guard has ended.
class ScopedBusyIndicator {
public:
    ScopedBusyIndicator(BusyIndicator& indicator, POINT centre);
    ScopedBusyIndicator(const ScopedBusyIndicator&) = delete;
    ScopedBusyIndicator& operator=(const ScopedBusyIndicator&) = delete;
    ~ScopedBusyIndicator();

private:
    BusyIndicator& m_indicator;
};

/// Keeps the indicator out of sight, as while a dialog asks the user in the middle of the work.
class ScopedBusyIndicatorPause {
public:
    explicit ScopedBusyIndicatorPause(BusyIndicator& indicator);
    ScopedBusyIndicatorPause(const ScopedBusyIndicatorPause&) = delete;
    ScopedBusyIndicatorPause& operator=(const ScopedBusyIndicatorPause&) = delete;
    ~ScopedBusyIndicatorPause();

private:
    BusyIndicator& m_indicator;
};

/// On the screen; that of the desktop for a window that is hidden or does not exist.
POINT GetWindowCentre(HWND window = nullptr);
