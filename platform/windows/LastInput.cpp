#include "platform/windows/LastInput.h"

#include "platform/sync/Clock.h"
#include "platform/windows/display/Display.h"

BOOL GetLastInputInfo(LASTINPUTINFO* input) {
    const std::optional<DWORD> idleTime = Platform::TheDisplay().IdleTime();
    if (!idleTime)
        return FALSE;

    input->dwTime = GetTickCount() - *idleTime;
    return TRUE;
}
