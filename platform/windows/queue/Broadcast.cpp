#include "platform/windows/Broadcast.h"

#include "platform/windows/tree/Window.h"

using namespace Platform;

LRESULT SendMessageTimeoutW(HWND window, UINT message, WPARAM wParam, LPARAM lParam, UINT flags, UINT milliseconds,
                            UINT_PTR* result) {
    if (window != HWND_BROADCAST || flags != SMTO_ABORTIFHUNG || result)
        return Fail(ERROR_NOT_SUPPORTED);
    const Instant deadline = DeadlineAfter(milliseconds);
    const auto unanswered = std::make_shared<std::size_t>(0); // outlives the wait; guarded by the scheduler's lock
    const auto tell = [=, sender = GetCurrentThreadId()](HWND receiver) {
        CallProcedure(receiver, message, wParam, lParam);
        const Lock lock = LockScheduler();
        ThreadQueue* queue = --*unanswered == 0 ? FindQueue(sender) : nullptr;
        if (queue)
            Wake(queue->waiter);
    };

    Lock lock = LockScheduler();
    for (const Window* receiver : Screen().windows) {
        if (receiver->messageOnly)
            continue;
        ++*unanswered;
        PostCall(*receiver->queue, std::bind_front(tell, receiver->handle));
    }
    for (AnswerCalls(lock); *unanswered > 0 && Now() < deadline; AnswerCalls(lock))
        Block(lock, Pause::Waiting, deadline);
    return TRUE;
}
