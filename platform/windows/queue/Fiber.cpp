#include "platform/windows/queue/Fiber.h"

#include "platform/sync/Scheduler.h"

#include <cxxabi.h>
#include <sys/mman.h>

#include <memory>
#include <new>
#include <utility>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

namespace Platform {
namespace {

/// As much as the main thread has. Only the pages that are used take memory.
constexpr std::size_t kStackSize = 8 << 20;
constexpr std::size_t kGuardSize = 4096;

thread_local Fiber* current = nullptr;

void FreeStack(char* stack) {
    munmap(stack, kStackSize);
}

using Stack = std::unique_ptr<char, decltype(&FreeStack)>;

/// Most work never pauses, and leaves its stack to the next.
thread_local Stack spare{nullptr, FreeStack};

char* TakeStack() {
    if (spare)
        return spare.release();
    void* stack = mmap(nullptr, kStackSize, PROT_READ | PROT_WRITE,
                       MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
    if (stack == MAP_FAILED)
        throw std::bad_alloc();
    mprotect(stack, kGuardSize, PROT_NONE);
    return static_cast<char*>(stack);
}

} // namespace

Fiber::Fiber(std::function<void()> work) : m_work(std::move(work)), m_stack(TakeStack()) {
    getcontext(&m_inside);
    m_inside.uc_stack.ss_sp = m_stack;
    m_inside.uc_stack.ss_size = kStackSize;
    makecontext(&m_inside, Begin, 0);
}

Fiber::~Fiber() {
#ifdef __SANITIZE_ADDRESS__
    __asan_unpoison_memory_region(m_stack, kStackSize); // its last functions never return
#endif
    spare.reset(m_stack);
}

Fiber* Fiber::Current() {
    return current;
}

void Fiber::Run() {
    m_outer = std::exchange(current, this);
    SwitchTo(m_outside, m_inside, m_stack, kStackSize);
    current = m_outer;
    if (m_failure)
        std::rethrow_exception(std::exchange(m_failure, nullptr));
}

void Fiber::Pause() {
    SwitchTo(m_inside, m_outside, m_outsideStack, m_outsideSize);
}

void Fiber::Begin() {
    Fiber& self = *current;
#ifdef __SANITIZE_ADDRESS__
    __sanitizer_finish_switch_fiber(nullptr, &self.m_outsideStack, &self.m_outsideSize);
#endif
    try {
        std::exchange(self.m_work, nullptr)();
    } catch (...) {
        self.m_failure = std::current_exception();
    }
    self.m_ended = true;
    self.SwitchTo(self.m_inside, self.m_outside, self.m_outsideStack, self.m_outsideSize, true);
}

void Fiber::SwitchTo(ucontext_t& from, const ucontext_t& to, [[maybe_unused]] const void* stack,
                     [[maybe_unused]] std::size_t size, [[maybe_unused]] bool forGood) {
    SwapNotes();
#ifdef __SANITIZE_ADDRESS__
    void* shadow = nullptr;
    __sanitizer_start_switch_fiber(forGood ? nullptr : &shadow, stack, size);
    swapcontext(&from, &to);
    const bool isInside = &from == &m_inside;
    __sanitizer_finish_switch_fiber(shadow, isInside ? &m_outsideStack : nullptr, isInside ? &m_outsideSize : nullptr);
#else
    swapcontext(&from, &to);
#endif
}

/// The work may pause while it handles an exception, and in any depth of handlers.
void Fiber::SwapNotes() {
    std::swap(*reinterpret_cast<Exceptions*>(abi::__cxa_get_globals()), m_exceptions);
    std::swap(CurrentWaiter().handlerDepth, m_handlerDepth);
    m_visit = ChangeVisit(m_visit);
}

} // namespace Platform
