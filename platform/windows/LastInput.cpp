#include "platform/windows/LastInput.h"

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
    const Platform::Lock lock = Platform::LockScheduler();
    return std::ranges::any_of(Platform::CurrentQueue().input, Platform::BeginsAction);
}
