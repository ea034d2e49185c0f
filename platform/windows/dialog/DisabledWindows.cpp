#include "platform/windows/DisabledWindows.h"

#include "platform/windows/tree/Focus.h"

namespace Platform {
namespace {

void HoldDisabled(HWND window) {
    RunOnWindowThread(window, [&] { ChangeEnabled(window, [](Window& each) { ++each.timesHeld; }); });
}

void LetGoDisabled(HWND window) {
    RunOnWindowThread(window, [&] { ChangeEnabled(window, [](Window& each) { --each.timesHeld; }); });
}

} // namespace

DisabledWindows::DisabledWindows(std::vector<HWND> windows) : m_windows(std::move(windows)) {
    for (const HWND window : m_windows)
        HoldDisabled(window);
}

void DisabledWindows::Enable() {
    for (const HWND window : std::exchange(m_windows, {}))
        LetGoDisabled(window);
}

} // namespace Platform
