#include "platform/windows/queue/ThreadQueue.h"

#include "platform/sync/Visit.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/tree/Window.h"

#include <list>

namespace Platform {
namespace {

thread_local ThreadQueue* currentQueue = nullptr;

std::list<ThreadQueue>& Queues() {
    static auto& queues = *new std::list<ThreadQueue>; // threads may still run at exit
    return queues;
}

void MarkAnswered(SentCall& call) {
    call.answered = true;
    if (call.sender)
        Wake(*call.sender);
}

/// The windows go without messages: what they pointed to on the thread's stack is gone.
void EndQueue(Lock& lock) {
    std::vector<std::unique_ptr<Window>> removed;
    for (const HWND window : TopLevelWindowsOf(*currentQueue))
        std::ranges::move(RemoveWindowTree(*LookUp(window)), std::back_inserter(removed));
    for (const auto& call : currentQueue->calls)
        MarkAnswered(*call);
    Queues().remove_if([](const ThreadQueue& queue) { return &queue == currentQueue; });
    currentQueue = nullptr;
    lock.unlock();
    removed.clear();
    lock.lock();
}

void Answer(Lock& lock, SentCall& call) {
    const HandlerScope scope;
    lock.unlock();
    try {
        call.work();
    } catch (...) {
        if (!call.sender)
            throw;
        call.failure = std::current_exception();
    }
    call.work = nullptr;
    lock.lock();
    MarkAnswered(call);
}

/// A sender must not be left before its call is answered, for the call points into its stack.
void AwaitAnswer(Lock& lock, const SentCall& call) {
    std::exception_ptr failure;
    while (!call.answered) {
        try {
            AnswerCallsUntil(lock, [&] { return call.answered; });
        } catch (...) {
            failure = std::current_exception();
            lock.lock();
        }
    }
    if (failure || call.failure)
        std::rethrow_exception(failure ? failure : call.failure);
}

} // namespace

bool MessageFilter::Accepts(HWND target, UINT message) const {
    const bool inRange = (first == 0 && last == 0) || (message >= first && message <= last);
    return inRange && (!window || IsWithin(LookUp(target), LookUp(window)));
}

ThreadQueue& CurrentQueue() {
    if (!currentQueue) {
        Queues().push_back({.waiter = CurrentWaiter(), .cursor = LoadCursorW(nullptr, IDC_ARROW)});
        currentQueue = &Queues().back();
        CurrentWaiter().atExit.push_back(EndQueue);
    }
    return *currentQueue;
}

ThreadQueue* FindQueue(DWORD threadId) {
    const auto found = std::ranges::find(Queues(), threadId, [](const ThreadQueue& queue) { return queue.waiter.id; });
    return found == Queues().end() ? nullptr : &*found;
}

MSG StampMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return {window, message, wParam, lParam, GetTickCount(), Screen().pointer};
}

void Post(ThreadQueue& queue, const MSG& message) {
    queue.posted.push_back(message);
    if (message.message == WM_CLOSE && queue.waitsForOthers) // held back, and so it doesn't wake the loop
        queue.posted.push_back(StampMessage(nullptr, WM_NULL));
    Wake(queue.waiter);
}

void PostCall(ThreadQueue& queue, std::function<void()> work) {
    queue.calls.push_back(std::make_shared<SentCall>(std::move(work)));
    Wake(queue.waiter);
}

void AnswerCalls(Lock& lock) {
    auto& calls = CurrentQueue().calls;
    while (!calls.empty()) {
        const std::shared_ptr<SentCall> call = std::move(calls.front());
        calls.pop_front();
        Answer(lock, *call);
    }
}

void AnswerCallsUntil(Lock& lock, const std::function<bool()>& done) {
    for (AnswerCalls(lock); !done(); AnswerCalls(lock))
        Block(lock, Pause::Waiting, kNever);
}

bool RunOnWindowThread(HWND handle, const std::function<void()>& work) {
    Lock lock = LockScheduler();
    const Window* window = Require(handle);
    if (!window)
        return false;
    if (window->queue == currentQueue) {
        lock.unlock();
        work();
        return true;
    }
    bool ran = false;
    const auto runIfAlive = [&] {
        ran = IsWindow(handle);
        if (ran)
            work();
    };
    const auto call = std::make_shared<SentCall>(runIfAlive, &CurrentWaiter());
    window->queue->calls.push_back(call);
    Wake(window->queue->waiter);
    AwaitAnswer(lock, *call);
    return ran || Require(handle);
}

LRESULT CallProcedure(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    Lock lock = LockScheduler();
    const Window* window = LookUp(handle);
    if (!window)
        return 0;
    const WNDPROC procedure = window->procedure;
    const std::shared_ptr<GuestCode> guest = window->guest;
    const HandlerScope scope;
    lock.unlock();
    LRESULT answer = 0;
    GuestCode::RunFor(guest, "a window's procedure", [&] { answer = procedure(handle, message, wParam, lParam); });
    return answer;
}

} // namespace Platform
