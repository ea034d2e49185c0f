#pragma once

#include "platform/windows/WindowObject.h"

/// Repeats a step as a held key would: after the keyboard's delay, at the keyboard's rate.
class SliderTimer final : private WindowObject {
public:
    /// Throws tstd::umsgexception when its hidden window cannot be made.
    explicit SliderTimer(std::function<void()> step);

    /// Starts anew when it is running.
    void Start(bool skipDelay);
    void Stop();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::function<void()> m_step;
    int m_ticksToWait = 0;
};
