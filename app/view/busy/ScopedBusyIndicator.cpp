#include "app/view/busy/ScopedBusyIndicator.h"

#include "app/view/busy/BusyIndicator.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Windows.h"

ScopedBusyIndicator::ScopedBusyIndicator(BusyIndicator& indicator, POINT centre) : m_indicator(indicator) {
    m_indicator.BeginWork(centre);
}

ScopedBusyIndicator::~ScopedBusyIndicator() {
    m_indicator.EndWork();
}

ScopedBusyIndicatorPause::ScopedBusyIndicatorPause(BusyIndicator& indicator) : m_indicator(indicator) {
    m_indicator.BeginPause();
}

ScopedBusyIndicatorPause::~ScopedBusyIndicatorPause() {
    m_indicator.EndPause();
}

POINT GetWindowCentre(HWND window) {
    RECT rect{};
    if (!IsWindowVisible(window) || !GetWindowRect(window, &rect))
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &rect, 0);
    return {rect.left + Width(rect) / 2, rect.top + Height(rect) / 2};
}
