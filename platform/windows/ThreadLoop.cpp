#include "platform/windows/ThreadLoop.h"

#include "platform/windows/Messages.h"

namespace Platform {
namespace {

thread_local std::function<bool()> threadLoop;

bool RunPlainLoop() {
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return false;
        }
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    return true;
}

} // namespace

void SetThreadLoop(std::function<bool()> runUntilIdle) {
    threadLoop = std::move(runUntilIdle);
}

bool AwaitInLoop(HANDLE object) {
    while (MsgWaitForMultipleObjects(1, &object, FALSE, INFINITE, QS_ALLINPUT) == WAIT_OBJECT_0 + 1)
        if (!(threadLoop ? threadLoop() : RunPlainLoop()))
            return false;
    return true;
}

} // namespace Platform
