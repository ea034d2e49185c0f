#pragma once

#include "platform/sync/Visit.h"

#include <cstddef>
#include <exception>
#include <functional>

#include <ucontext.h>

namespace Platform {

/// Work with a stack of its own, which can pause in the middle while its thread does something else. It always runs on
/// the thread that made it.
class Fiber {
public:
    explicit Fiber(std::function<void()> work);
    /// The work must have ended.
    ~Fiber();
    Fiber(const Fiber&) = delete;
    Fiber& operator=(const Fiber&) = delete;

    /// The one that the caller runs in; null on the thread's own stack.
    static Fiber* Current();

    /// Returns when the work has ended or paused, and throws what that has thrown.
    void Run();
    /// From inside the work: goes on at the next Run.
    void Pause();
    bool HasEnded() const { return m_ended; }

private:
    /// As the compiler's run-time library lays it out.
    struct Exceptions {
        void* caught = nullptr;
        unsigned uncaught = 0;
    };

    static void Begin();
    void SwitchTo(ucontext_t& from, const ucontext_t& to, const void* stack, std::size_t size, bool forGood = false);
    void SwapNotes();

    std::function<void()> m_work;
    char* const m_stack;
    ucontext_t m_inside{};
    ucontext_t m_outside{};
    // What the thread notes of the side that does not run.
    Exceptions m_exceptions;
    int m_handlerDepth = 0;
    Visit m_visit;
    Fiber* m_outer = nullptr;
    const void* m_outsideStack = nullptr; ///< Only the address sanitizer tells of it.
    std::size_t m_outsideSize = 0;
    std::exception_ptr m_failure;
    bool m_ended = false;
};

} // namespace Platform
