#include "platform/sync/Scheduler.h"

#include "platform/sync/Sync.h"
#include "platform/sync/Waitable.h"
#include "platform/sync/WallClock.h"

#include <algorithm>
#include <atomic>
#include <list>
#include <pthread.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace Platform {
namespace {

constexpr Instant kLongestPollPeriod = 40ms;

/// How long a wait under the virtual clock puts up with threads that seem to work, at the least.
constexpr Instant kPatience = 2s;

std::atomic<Instant> virtualTime = kNever;

/// Keeps the time from going back when a virtual clock ends.
std::atomic<Instant> realTimeOffset = 0ns;

/// The wall clock's time less the virtual one.
std::atomic<Instant> wallClockOffset = 0ns;

bool clockIsTakenOver = false;
std::uint64_t polledObjectsTaken = 0;

thread_local Waiter* currentWaiter = nullptr;

std::list<Waiter>& Waiters() {
    static auto& waiters = *new std::list<Waiter>; // threads may still run at exit
    return waiters;
}

Instant RealTime() {
    return std::chrono::steady_clock::now().time_since_epoch();
}

bool IsWaitedFor(const Waiter& waiter) {
    return waiter.handlerDepth > 0 || waiter.ownsClock;
}

/// A handler, or the test itself, is waiting for time to pass.
bool NeedsTime(const Waiter& waiter) {
    const bool timed = waiter.blocked && waiter.pause == Pause::Waiting && waiter.deadline != kNever;
    return timed && IsWaitedFor(waiter);
}

bool IsSettling(const Waiter& waiter) {
    return waiter.blocked && waiter.pause == Pause::Settling;
}

void ActWhenAllAreBlocked() {
    if (std::ranges::any_of(Waiters(), [](const Waiter& waiter) { return waiter.tracked && !waiter.blocked; }))
        return;
    const auto settler = std::ranges::find_if(Waiters(), IsSettling);
    if (settler != Waiters().end() && std::ranges::none_of(Waiters(), NeedsTime)) {
        settler->settled = true;
        Wake(*settler);
    } else if (DoesClockJump() && NearestDeadline() != kNever) {
        MoveClockTo(NearestDeadline());
    }
}

void EndThread(void* state) {
    Lock lock = LockScheduler();
    auto& waiter = *static_cast<Waiter*>(state);
    while (!waiter.atExit.empty()) {
        const auto action = std::move(waiter.atExit.back());
        waiter.atExit.pop_back();
        action(lock);
    }
    currentWaiter = nullptr;
    RemoveWaiter(waiter);
}

/// Not a thread_local's destructor: the main thread's would run before static objects have destroyed their windows.
pthread_key_t ThreadEndKey() {
    static const pthread_key_t key = [] {
        pthread_key_t created{};
        pthread_key_create(&created, EndThread);
        return created;
    }();
    return key;
}

/// In the child of a fork the calling thread lives on, with its queue and windows, but under another id.
void RenumberAfterFork() {
    if (currentWaiter)
        currentWaiter->id = GetCurrentThreadId();
}

[[maybe_unused]] const int forkHandler = pthread_atfork(nullptr, nullptr, RenumberAfterFork);

/// The real time after which a blocked thread goes on by itself.
Instant RealLimit(const Waiter& waiter) {
    if (waiter.deadline == kNever || clockIsTakenOver)
        return kNever;
    const Instant remaining = waiter.deadline - Now();
    if (!IsClockVirtual())
        return remaining;
    return waiter.pause == Pause::Waiting ? std::max(remaining, kPatience) : kNever;
}

} // namespace

Lock LockScheduler() {
    static auto& mutex = *new std::mutex;
    return Lock(mutex);
}

Instant Now() {
    const Instant time = virtualTime;
    return time != kNever ? time : RealTime() + realTimeOffset.load();
}

Instant DeadlineAfter(DWORD milliseconds) {
    return milliseconds == INFINITE ? kNever : Now() + std::chrono::milliseconds(milliseconds);
}

Waiter& CurrentWaiter() {
    if (!currentWaiter)
        AdoptWaiter(AddWaiter());
    return *currentWaiter;
}

Waiter& AddWaiter() {
    return Waiters().emplace_back();
}

void AdoptWaiter(Waiter& waiter) {
    waiter.id = GetCurrentThreadId();
    currentWaiter = &waiter;
    pthread_setspecific(ThreadEndKey(), &waiter);
}

void RemoveWaiter(Waiter& waiter) {
    Waiters().remove_if([&](const Waiter& other) { return &other == &waiter; });
    ActWhenAllAreBlocked();
}

void Block(Lock& lock, Pause pause, Instant deadline, Instant pollPeriod) {
    Waiter& self = CurrentWaiter();
    self.blocked = true;
    self.settled = false;
    self.pause = pause;
    self.deadline = deadline;
    ActWhenAllAreBlocked();

    const auto isWoken = [&] { return !self.blocked; };
    const Instant limit = RealLimit(self);
    if (std::min(limit, pollPeriod) == kNever)
        self.woken.wait(lock, isWoken);
    else if (!self.woken.wait_for(lock, std::min(limit, pollPeriod), isWoken) && limit < pollPeriod)
        MoveClockTo(deadline);
    self.blocked = false;
}

void Wake(Waiter& waiter) {
    if (std::exchange(waiter.blocked, false))
        waiter.woken.notify_one();
}

void WakeObjectWaiters() {
    for (Waiter& waiter : Waiters())
        if (waiter.watchesObjects)
            Wake(waiter);
}

bool IsClockVirtual() {
    return virtualTime.load() != kNever;
}

bool DoesClockJump() {
    return IsClockVirtual() && !clockIsTakenOver;
}

Instant NearestDeadline() {
    Instant nearest = kNever;
    for (const Waiter& waiter : Waiters())
        if (waiter.blocked)
            nearest = std::min(nearest, waiter.deadline);
    return nearest;
}

void MoveClockTo(Instant time) {
    if (!IsClockVirtual())
        return;
    virtualTime = std::max(Now(), time);
    for (Waiter& waiter : Waiters())
        if (waiter.deadline <= Now())
            Wake(waiter);
}

void TakeOverClock(Instant time) {
    clockIsTakenOver = true;
    wallClockOffset = wallClockOffset.load() + Now() - time;
    virtualTime = time;
}

bool IsSleeperDue() {
    return std::ranges::any_of(Waiters(), [](const Waiter& waiter) { return waiter.sleeps && NeedsTime(waiter); });
}

bool IsHeldUpElsewhere(DWORD threadId) {
    const auto waiter = std::ranges::find(Waiters(), threadId, &Waiter::id);
    return waiter != Waiters().end() && !waiter->blocked && IsWaitedFor(*waiter);
}

void WakePollers() {
    for (Waiter& waiter : Waiters())
        if (waiter.polls)
            Wake(waiter);
}

std::uint64_t CountPolledObjectsTaken() {
    return polledObjectsTaken;
}

ObjectWait::ObjectWait(std::span<const HANDLE> handles) {
    for (const HANDLE handle : handles)
        m_objects.push_back(FromHandle<Waitable>(handle));
}

bool ObjectWait::IsValid() const {
    return std::ranges::count(m_objects, nullptr) == 0;
}

DWORD ObjectWait::TryAcquire() {
    for (DWORD index = 0; index < m_objects.size(); ++index) {
        const Waitable::State state = m_objects[index]->TryAcquire();
        if (state == Waitable::State::Unsignalled)
            continue;
        polledObjectsTaken += m_objects[index]->NeedsPolling();
        return (state == Waitable::State::Abandoned ? WAIT_ABANDONED_0 : WAIT_OBJECT_0) + index;
    }
    return WAIT_TIMEOUT;
}

void ObjectWait::BlockUntil(Lock& lock, Instant deadline, Instant nextTimer) {
    const bool polls = std::ranges::any_of(m_objects, &Waitable::NeedsPolling);
    CurrentWaiter().watchesObjects = !m_objects.empty();
    CurrentWaiter().polls = polls;
    const Pause pause = deadline == kNever ? Pause::Idle : Pause::Waiting;
    Block(lock, pause, std::min(deadline, nextTimer), polls ? m_pollPeriod : kNever);
    CurrentWaiter().watchesObjects = CurrentWaiter().polls = false;
    if (m_pollPeriod < kLongestPollPeriod)
        m_pollPeriod = std::min(m_pollPeriod * 2, kLongestPollPeriod);
    else if (m_pollPeriod == kLongestPollPeriod && !IsClockVirtual())
        StopPolling();
}

/// A long wait costs no processor time if all its objects tell of their changes. The caller still looks at them once.
void ObjectWait::StopPolling() {
    const auto wakes = [](const auto& object) { return !object->NeedsPolling() || object->WakeByItself(); };
    if (std::ranges::all_of(m_objects, wakes))
        m_pollPeriod = kNever;
}

} // namespace Platform

using namespace Platform;

VirtualClock::VirtualClock() {
    const Lock lock = LockScheduler();
    if (IsClockVirtual())
        throw std::logic_error("there already is a virtual clock");
    virtualTime = std::chrono::ceil<std::chrono::milliseconds>(Now());
    wallClockOffset = std::chrono::system_clock::now().time_since_epoch() - Now();
    CurrentWaiter().tracked = CurrentWaiter().ownsClock = true;
    std::ranges::for_each(Waiters(), Wake);
}

VirtualClock::~VirtualClock() {
    const Lock lock = LockScheduler();
    realTimeOffset = Now() - RealTime();
    virtualTime = kNever;
    CurrentWaiter().ownsClock = clockIsTakenOver = false;
    std::ranges::for_each(Waiters(), Wake);
}

DWORD GetTickCount() {
    return static_cast<DWORD>(Now() / 1ms);
}

std::uint64_t GetTickCount64() {
    if (IsClockVirtual())
        return Now() / 1ms;
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return (std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec)) / 1ms;
}

void Sleep(DWORD milliseconds) {
    const Instant deadline = DeadlineAfter(milliseconds);
    Lock lock = LockScheduler();
    CurrentWaiter().sleeps = true;
    while (Now() < deadline)
        Block(lock, Pause::Waiting, deadline);
    CurrentWaiter().sleeps = false;
}

WallTime GetWallClock() {
    return IsClockVirtual() ? WallTime(Now() + wallClockOffset.load()) : std::chrono::system_clock::now();
}

std::time_t GetWallClockSeconds() {
    return std::chrono::system_clock::to_time_t(GetWallClock());
}

void SetWallClock(WallTime time) {
    if (!IsClockVirtual())
        throw std::logic_error("only a virtual clock can be set");
    wallClockOffset = time.time_since_epoch() - Now();
}

DWORD GetCurrentThreadId() {
    return gettid();
}
