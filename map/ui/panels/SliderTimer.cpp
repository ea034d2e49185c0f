#include "map/ui/panels/SliderTimer.h"

#include "core/Exceptions.h"
#include "platform/windows/Desktop.h"

namespace {

constexpr UINT_PTR kTimerId = 4263;

int KeyboardSetting(UINT which) {
    int value = 0;
    SystemParametersInfoW(which, 0, &value, 0);
    return value;
}

/// In milliseconds, as is the delay.
int RepeatPeriod() {
    constexpr double kLeastRate = 2.5, kGreatestRate = 30, kGreatestSpeed = 31;
    const double rate =
        kLeastRate + KeyboardSetting(SPI_GETKEYBOARDSPEED) * (kGreatestRate - kLeastRate) / kGreatestSpeed;
    return static_cast<int>(1000 / rate);
}

int RepeatDelay() {
    constexpr int kDelayUnit = 250;
    return (KeyboardSetting(SPI_GETKEYBOARDDELAY) + 1) * kDelayUnit;
}

} // namespace

SliderTimer::SliderTimer(std::function<void()> step) : m_step(std::move(step)) {
    if (!Create({.parent = HWND_MESSAGE}))
        throw tstd::umsgexception(L"Cannot create timer for slider");
}

void SliderTimer::Start(bool skipDelay) {
    const int period = RepeatPeriod();
    m_ticksToWait = skipDelay ? 0 : RepeatDelay() / period;
    SetTimer(Handle(), kTimerId, period, nullptr);
}

void SliderTimer::Stop() {
    KillTimer(Handle(), kTimerId);
}

LRESULT SliderTimer::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER || wParam != kTimerId)
        return WindowObject::OnMessage(message, wParam, lParam);
    if (m_ticksToWait > 0)
        --m_ticksToWait;
    else
        m_step();
    return 0;
}
