#include "platform/windows/LastInput.h"

#include "platform/sync/Clock.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/InputReader.h"

#include <algorithm>

BOOL GetLastInputInfo(LASTINPUTINFO* input) {
    const std::optional<DWORD> idleTime = Platform::TheDisplay().IdleTime();
    if (!idleTime)
        return FALSE;

    input->dwTime = GetTickCount() - *idleTime;
    return TRUE;
}

DWORD GetOwnLastInputTime() {
    const Platform::Lock lock = Platform::LockScheduler();
    return Platform::LastInputTime();
}

bool IsPressWaiting() {
    constexpr UINT kPresses[] = {WM_KEYDOWN, WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN, WM_MOUSEWHEEL};
    const Platform::Lock lock = Platform::LockScheduler();
    return std::ranges::any_of(Platform::CurrentQueue().input, [&](const Platform::InputEvent& event) {
        return std::ranges::count(kPresses, event.message) != 0;
    });
}
