#include "update/engine/UserActivity.h"

#include "platform/sync/Clock.h"
#include "platform/windows/LastInput.h"

namespace UpdateUtil {

bool IsUserActive() {
    constexpr DWORD kSecond = 1000;
    LASTINPUTINFO input{.cbSize = sizeof input, .dwTime = 0};
    return GetLastInputInfo(&input) && GetTickCount() - input.dwTime < kSecond;
}

} // namespace UpdateUtil
