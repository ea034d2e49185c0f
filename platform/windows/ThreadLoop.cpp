#include "platform/windows/ThreadLoop.h"

#include "platform/windows/queue/Fiber.h"
#include "platform/windows/tree/Window.h"

#include <ranges>

namespace Platform {
namespace {

void HandlePlainly(const MSG& message) {
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

thread_local ThreadLoop threadLoop{HandlePlainly, [] { return false; }};

/// The main window that the window belongs to, over however many owners; null for one that never shows.
HWND FamilyOf(HWND handle) {
    if (!handle)
        return nullptr;
    return AskWindow(handle, [](Window& window) {
        Window* top = &RootOf(window);
        while (Window* owner = LookUp(top->owner))
            top = &RootOf(*owner);
        return top->messageOnly ? nullptr : top->handle;
    });
}

// Handlers

struct Handler : Fiber {
    using Fiber::Fiber;

    /// Null on the thread's own stack.
    static Handler* Current() { return static_cast<Handler*>(Fiber::Current()); }

    HWND family = nullptr; ///< Of its message.
};

thread_local std::vector<std::unique_ptr<Handler>> waitingHandlers;

void Run(std::unique_ptr<Handler> handler) {
    handler->Run();
    if (!handler->HasEnded())
        waitingHandlers.push_back(std::move(handler));
}

void RunApart(std::function<void()> work) {
    Run(std::make_unique<Handler>(std::move(work)));
}

void Resume(const Handler* waiting) {
    const auto found = std::ranges::find(waitingHandlers, waiting, &std::unique_ptr<Handler>::get);
    std::unique_ptr<Handler> handler = std::move(*found);
    waitingHandlers.erase(found);
    Run(std::move(handler));
}

// Waits

struct RunningWait : LoopWait {
    explicit RunningWait(LoopWait wait) : LoopWait(std::move(wait)) {
        for (const HWND family : {handler ? handler->family : nullptr, FamilyOf(owner)})
            if (family)
                families.push_back(family);
        if (const HWND own = FamilyOf(dialog); own && !families.empty())
            families.push_back(own);
    }

    bool IsRelated(const RunningWait& other) const {
        if (standsAlone || other.standsAlone)
            return false;
        return families.empty() || other.families.empty() ||
               std::ranges::find_first_of(families, other.families) != families.end();
    }

    bool IsOver() const {
        const auto isSignalled = [](HANDLE object) { return WaitForSingleObject(object, 0) != WAIT_TIMEOUT; };
        return failure || (goesOn && !goesOn()) || std::ranges::any_of(objects, isSignalled);
    }

    Handler* const handler = Handler::Current();
    std::vector<HWND> families; ///< None: it belongs to all.
    std::exception_ptr failure;
};

/// The latest last.
thread_local std::vector<RunningWait*> waits;

bool MayEnd(const RunningWait& wait) {
    if (!wait.IsOver())
        return false;
    const auto later = std::ranges::find(waits, &wait) + 1;
    if (std::none_of(later, waits.end(), [&](const RunningWait* other) { return wait.IsRelated(*other); }))
        return true;
    if (wait.onHeldUp)
        wait.onHeldUp();
    return false;
}

// Turns

bool OfferTo(RunningWait& wait, const MSG& message) try {
    return wait.handle && !wait.IsOver() && wait.handle(message);
} catch (...) {
    wait.failure = std::current_exception();
    return true;
}

void Handle(MSG message) {
    if (Handler* handler = Handler::Current())
        handler->family = FamilyOf(message.hwnd);
    for (RunningWait* wait : std::vector(waits) | std::views::reverse)
        if (OfferTo(*wait, message))
            return;
    threadLoop.handle(message);
}

enum class Turn { Message, Paint, Nothing, Quit };

Turn HandleNextMessage() {
    // Reading alone may call handlers that wait, and then outlive this call.
    const auto turn = std::make_shared<Turn>(Turn::Message);
    RunApart([turn] {
        MSG message;
        if (!PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            *turn = Turn::Nothing;
        } else if (message.message == WM_QUIT) {
            *turn = Turn::Quit;
            PostQuitMessage(static_cast<int>(message.wParam));
        } else {
            *turn = message.message == WM_PAINT ? Turn::Paint : Turn::Message;
            Handle(message);
        }
    });
    return *turn;
}

bool WorkIdly() {
    const auto wantsMore = std::make_shared<bool>(false);
    RunApart([wantsMore] { *wantsMore = threadLoop.onIdle(); });
    return *wantsMore;
}

thread_local bool isQuitting = false;

/// The latest, but for those that stand alone: they may wait for the others.
const Handler* FindNextToEnd() {
    const auto isRelated = [](const RunningWait* wait) { return wait->handler && !wait->standsAlone; };
    const auto latestFirst = waits | std::views::reverse;
    const auto found = std::ranges::find_if(latestFirst, isRelated);
    return found != latestFirst.end() ? (*found)->handler : waitingHandlers.back().get();
}

void EndWaits() {
    const std::shared_ptr<void> restore(nullptr,
                                        [before = std::exchange(isQuitting, true)](void*) { isQuitting = before; });
    while (!waitingHandlers.empty())
        Resume(FindNextToEnd());
}

/// Nothing when the thread is idle.
Turn TakeTurn(bool& idleWanted) {
    const Turn turn = ResumeWaitingHandler() ? Turn::Message : HandleNextMessage();
    if (turn == Turn::Quit)
        EndWaits();
    if (turn == Turn::Message) // idle work may repaint, which must not call for more
        idleWanted = true;
    if (turn != Turn::Nothing || !idleWanted)
        return turn;
    idleWanted = WorkIdly();
    return Turn::Message;
}

bool RunLoopFor(const RunningWait& wait) {
    for (bool idleWanted = true; !MayEnd(wait);) {
        const Turn turn = TakeTurn(idleWanted);
        if (turn == Turn::Quit)
            return false;
        if (turn == Turn::Nothing)
            AwaitNews();
    }
    return true;
}

bool Rest(Handler& handler) {
    if (!isQuitting)
        handler.Pause();
    return !isQuitting;
}

} // namespace

void SetThreadLoop(ThreadLoop loop) {
    threadLoop = std::move(loop);
}

bool RunLoopUntilIdle(const std::function<void()>& afterEach) {
    for (bool idleWanted = true;;) {
        const Turn turn = TakeTurn(idleWanted);
        if (turn == Turn::Quit || turn == Turn::Nothing)
            return turn == Turn::Nothing;
        if (!HasWaitingHandlers())
            afterEach();
    }
}

void AwaitNews() {
    std::vector<HANDLE> objects;
    for (const RunningWait* wait : waits) {
        if (!wait->IsOver())
            objects.insert(objects.end(), wait->objects.begin(), wait->objects.end());
        else if (MayEnd(*wait)) // it has ended since the loop looked
            return;
    }
    MsgWaitForMultipleObjects(static_cast<DWORD>(objects.size()), objects.data(), FALSE, INFINITE, QS_ALLINPUT);
}

bool HasWaitingHandlers() {
    return !waitingHandlers.empty();
}

bool WaitInLoop(LoopWait description) {
    RunningWait wait(std::move(description));
    waits.push_back(&wait);
    const std::shared_ptr<void> end(nullptr, [&](void*) { std::erase(waits, &wait); });
    const bool isOver = wait.handler ? Rest(*wait.handler) : RunLoopFor(wait);
    if (wait.failure)
        std::rethrow_exception(wait.failure);
    return isOver;
}

void HandleApart(const MSG& message) {
    RunApart([message] { Handle(message); });
}

void HandleWaitingMessages() {
    for (Turn turn = Turn::Message; turn == Turn::Message || turn == Turn::Paint;)
        turn = HandleNextMessage();
}

bool ResumeWaitingHandler() {
    for (const RunningWait* wait : std::vector(waits) | std::views::reverse)
        if (wait->handler && MayEnd(*wait)) {
            Resume(wait->handler);
            return true;
        }
    return false;
}

} // namespace Platform
