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

/// Idle work may repaint, which must not call for more idle work.
bool CallsForIdleWork(const MSG& message) {
    return message.message != WM_PAINT;
}

// Families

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

/// Of the message that the running handler has got.
thread_local HWND handledFamily = nullptr;

class HandledFamily {
public:
    explicit HandledFamily(HWND family) : m_before(std::exchange(handledFamily, family)) {}
    ~HandledFamily() { handledFamily = m_before; }
    HandledFamily(const HandledFamily&) = delete;
    HandledFamily& operator=(const HandledFamily&) = delete;

private:
    const HWND m_before;
};

// Waits

struct RunningWait : LoopWait {
    explicit RunningWait(LoopWait wait) : LoopWait(std::move(wait)) {
        for (const HWND family : {handledFamily, FamilyOf(owner)})
            if (family)
                families.push_back(family);
        if (const HWND own = FamilyOf(dialog); own && !families.empty())
            families.push_back(own);
    }

    bool BelongsTo(HWND family) const {
        return !standsAlone && (families.empty() || std::ranges::count(families, family));
    }

    bool IsRelated(const RunningWait& other) const {
        const auto isCommon = [&](HWND family) { return BelongsTo(family); };
        return !standsAlone && !other.standsAlone &&
               (other.families.empty() || std::ranges::any_of(other.families, isCommon));
    }

    bool IsOver() const {
        const auto isSignalled = [](HANDLE object) { return WaitForSingleObject(object, 0) != WAIT_TIMEOUT; };
        return failure || (goesOn && !goesOn()) || std::ranges::any_of(objects, isSignalled);
    }

    std::vector<HWND> families; ///< None: it belongs to all.
    Fiber* const fiber = Fiber::Current();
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

// Handlers that run apart

thread_local std::vector<std::unique_ptr<Fiber>> pausedFibers;
thread_local bool isQuitting = false;

void Run(std::unique_ptr<Fiber> fiber) {
    const HandledFamily restore(handledFamily);
    fiber->Run();
    if (!fiber->HasEnded())
        pausedFibers.push_back(std::move(fiber));
}

void Resume(const Fiber* paused) {
    const auto found = std::ranges::find(pausedFibers, paused, &std::unique_ptr<Fiber>::get);
    std::unique_ptr<Fiber> fiber = std::move(*found);
    pausedFibers.erase(found);
    Run(std::move(fiber));
}

bool IsPaused(const Fiber* fiber) {
    return std::ranges::count(pausedFibers, fiber, &std::unique_ptr<Fiber>::get) != 0;
}

/// Whether nothing else lies above it on the stack where it waits.
bool IsNextOnItsStack(const RunningWait& wait) {
    if (wait.fiber)
        return IsPaused(wait.fiber);
    const auto latest = std::ranges::find(waits | std::views::reverse, nullptr, &RunningWait::fiber);
    return !Fiber::Current() && *latest == &wait;
}

/// All waits end, the latest first.
void Quit(const MSG& quit) {
    PostQuitMessage(static_cast<int>(quit.wParam));
    const bool before = std::exchange(isQuitting, true);
    while (!pausedFibers.empty())
        Resume(pausedFibers.back().get());
    isQuitting = before;
}

// The loop

void Handle(MSG& message, const std::function<void(MSG&)>& handle) {
    const HandledFamily family(FamilyOf(message.hwnd));
    for (RunningWait* wait : std::vector(waits) | std::views::reverse) {
        try {
            if (wait->handle && wait->handle(message))
                return;
        } catch (...) {
            wait->failure = std::current_exception();
            return;
        }
    }
    handle(message);
}

/// What another family's handler waits for must not hold up this wait.
void HandleDuring(const RunningWait& wait, MSG message) {
    if (wait.BelongsTo(FamilyOf(message.hwnd)))
        Handle(message, threadLoop.handle);
    else
        Run(std::make_unique<Fiber>([message]() mutable { Handle(message, threadLoop.handle); }));
}

/// It works for the windows of all families.
bool WorkIdlyDuring(const RunningWait& wait) {
    if (wait.BelongsTo(nullptr))
        return threadLoop.onIdle();
    const auto more = std::make_shared<bool>(false);
    Run(std::make_unique<Fiber>([more] {
        const HandledFamily none(nullptr);
        *more = threadLoop.onIdle();
    }));
    return *more;
}

bool RunLoopDuring(const RunningWait& wait) {
    for (bool idleWanted = true; !MayEnd(wait);) {
        MSG message;
        if (ResumeWaitingHandler()) {
            idleWanted = true;
        } else if (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                Quit(message);
                return false;
            }
            idleWanted |= CallsForIdleWork(message);
            HandleDuring(wait, message);
        } else if (idleWanted) {
            idleWanted = WorkIdlyDuring(wait);
        } else {
            AwaitNews();
        }
    }
    return true;
}

/// Whoever runs the loop outside goes on with it.
bool PauseDuring(const RunningWait& wait) {
    const HandledFamily restore(handledFamily);
    if (!isQuitting)
        wait.fiber->Pause();
    return !isQuitting;
}

} // namespace

bool ResumeWaitingHandler() {
    for (const RunningWait* wait : std::vector(waits) | std::views::reverse)
        if (MayEnd(*wait) && IsPaused(wait->fiber)) {
            Resume(wait->fiber);
            return true;
        }
    return false;
}

bool ThreadLoop::RunUntilIdle(const std::function<void()>& afterEach) const {
    for (bool idleWanted = true;;) {
        MSG message;
        if (ResumeWaitingHandler()) {
            idleWanted = true;
        } else if (PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                Quit(message);
                return false;
            }
            idleWanted |= CallsForIdleWork(message);
            Handle(message, handle);
        } else if (idleWanted) {
            idleWanted = onIdle();
        } else {
            return true;
        }
        if (!HasWaitingHandlers())
            afterEach();
    }
}

void SetThreadLoop(ThreadLoop loop) {
    threadLoop = std::move(loop);
}

void AwaitNews() {
    std::vector<HANDLE> objects;
    for (const RunningWait* wait : waits) {
        if (!wait->IsOver())
            objects.insert(objects.end(), wait->objects.begin(), wait->objects.end());
        else if (IsNextOnItsStack(*wait) && MayEnd(*wait)) // it has ended since the loop looked
            return;
    }
    MsgWaitForMultipleObjects(static_cast<DWORD>(objects.size()), objects.data(), FALSE, INFINITE, QS_ALLINPUT);
}

bool HasWaitingHandlers() {
    return !pausedFibers.empty();
}

bool WaitInLoop(LoopWait description) {
    RunningWait wait(std::move(description));
    waits.push_back(&wait);
    const std::shared_ptr<void> end(nullptr, [&](void*) { std::erase(waits, &wait); });
    const bool isOver = wait.fiber ? PauseDuring(wait) : RunLoopDuring(wait);
    if (wait.failure)
        std::rethrow_exception(wait.failure);
    return isOver;
}

} // namespace Platform
