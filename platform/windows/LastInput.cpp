#include "platform/windows/LastInput.h"

#include "platform/windows/display/Display.h"
#include "platform/windows/queue/InputReader.h"
#include "platform/windows/tree/Window.h"

#include <algorithm>

BOOL GetLastInputInfo(LASTINPUTINFO* input) {
    const std::optional<DWORD> idleTime = Platform::TheDisplay().IdleTime();
    if (!idleTime)
        return FALSE;

    input->dwTime = GetTickCount() - *idleTime;
    return TRUE;
}

bool IsAllInputSeen() {
    return Platform::TheDisplay().SeesAllInput();
}

DWORD GetIdleTime() {
    if (const std::optional<DWORD> absenceTime = Platform::TheDisplay().AbsenceTime())
        return *absenceTime;
    return GetTickCount() - GetOwnLastInputTime();
}

DWORD GetOwnLastInputTime() {
    const Platform::Lock lock = Platform::LockScheduler();
    return Platform::LastInputTime();
}

bool IsPressWaiting() {
    const Platform::Lock lock = Platform::LockScheduler();
    return std::ranges::any_of(Platform::CurrentQueue().input, Platform::BeginsAction);
}

void PostBehindInput(HWND handle, UINT message) {
    Platform::TheDisplay().CallAfterInput([=] {
        const Platform::Lock lock = Platform::LockScheduler();
        if (const Platform::Window* window = Platform::LookUp(handle)) {
            window->queue->postedBehindInput.push_back(Platform::StampMessage(handle, message));
            Wake(window->queue->waiter);
        }
    });
}
