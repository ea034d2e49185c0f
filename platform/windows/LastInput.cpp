#include "platform/windows/LastInput.h"

#include "platform/sync/Clock.h"
#include "platform/windows/display/X11.h"

BOOL GetLastInputInfo(LASTINPUTINFO* input) {
    const std::optional<std::uint32_t> idleTime = Platform::ReadIdleTime();
    if (!idleTime)
        return FALSE;

    input->dwTime = GetTickCount() - *idleTime;
    return TRUE;
}
