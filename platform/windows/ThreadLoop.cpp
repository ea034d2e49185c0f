#include "platform/windows/ThreadLoop.h"

#include "platform/windows/queue/ThreadQueue.h"

namespace Platform {
namespace {

void HandlePlainly(const MSG& message) {
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

thread_local ThreadLoop threadLoop{HandlePlainly, [] { return false; }};

/// Idle work may repaint, which must not call for more idle work.
bool CallsForIdleWork(const MSG& message) {
    return message.message != WM_PAINT;
}

} // namespace

bool ThreadLoop::RunUntilIdle(const std::function<void()>& afterEach) const {
    for (bool idleWanted = true;; afterEach()) {
        MSG message;
        if (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                PostQuitMessage(static_cast<int>(message.wParam));
                return false;
            }
            idleWanted |= CallsForIdleWork(message);
            handle(message);
        } else if (idleWanted) {
            idleWanted = onIdle();
        } else {
            return true;
        }
    }
}

void SetThreadLoop(ThreadLoop loop) {
    threadLoop = std::move(loop);
}

bool AwaitInLoop(HANDLE object) {
    while (MsgWaitForMultipleObjects(1, &object, FALSE, INFINITE, QS_ALLINPUT) == WAIT_OBJECT_0 + 1)
        if (!threadLoop.RunUntilIdle())
            return false;
    return true;
}

bool RunDialogLoop(const std::function<bool()>& goesOn, const std::function<bool(const MSG&)>& handle) {
    bool idleWanted = true;
    const auto goesOnAfterIdleWork = [&] {
        for (MSG next; goesOn(); idleWanted = threadLoop.onIdle())
            if (!idleWanted || PeekMessageW(&next, nullptr, 0, 0, PM_NOREMOVE))
                return true;
        return false;
    };
    return RunModalLoop(goesOnAfterIdleWork, [&](MSG message) {
        idleWanted |= CallsForIdleWork(message);
        if (!handle(message))
            threadLoop.handle(message);
    });
}

} // namespace Platform
