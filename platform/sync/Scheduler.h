#pragma once

// Every wait of the platform layer goes through here, so that it is known when all threads are idle. That is what
// moves the virtual clock. Not for use outside `platform`.

#include "platform/Types.h"

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Platform {

class Waitable;

/// Holds the one lock that guards waits, their objects, the window tree and the message queues.
using Lock = std::unique_lock<std::mutex>;
[[nodiscard]] Lock LockScheduler();

/// A time of the real or the virtual clock.
using Instant = std::chrono::nanoseconds;
constexpr Instant kNever = Instant::max();

Instant Now();

/// kNever for INFINITE.
Instant DeadlineAfter(DWORD milliseconds);

enum class Pause {
    Idle,    ///< Nothing to do until something happens; the deadline is that of the next window timer.
    Waiting, ///< Code that goes on when its wait is over.
    Settling ///< Idle, and to be woken when every other thread is.
};

/// A thread as the scheduler knows it.
struct Waiter {
    DWORD id = 0;
    bool tracked = false;   ///< While it runs, the virtual clock stands still and nothing is settled.
    bool ownsClock = false; ///< It made the virtual clock.
    int handlerDepth = 0;   ///< Only the thread itself changes it.
    bool blocked = false;
    bool settled = false;
    bool watchesObjects = false;
    bool polls = false;  ///< One of those objects needs polling.
    bool sleeps = false; ///< It waits for nothing but time.
    Pause pause = Pause::Idle;
    Instant deadline = kNever;
    std::condition_variable woken;
    std::vector<std::function<void(Lock&)>> atExit; ///< The last one runs first.
};

// Everything below needs the lock held.

Waiter& CurrentWaiter();

/// Announces a thread that is about to start, and calls AdoptWaiter first thing.
Waiter& AddWaiter();
void AdoptWaiter(Waiter& waiter);
void RemoveWaiter(Waiter& waiter);

/// Returns at Wake, at the deadline, or after `pollPeriod` of real time: the caller looks again at what it waits for.
void Block(Lock& lock, Pause pause, Instant deadline, Instant pollPeriod = kNever);
void Wake(Waiter& waiter);
void WakeObjectWaiters();

bool IsClockVirtual();

/// Whether the clock is virtual, and jumps by itself as soon as all threads wait.
bool DoesClockJump();

/// The nearest deadline of all blocked threads.
Instant NearestDeadline();

/// Moves the virtual clock forward, and wakes the threads whose time has come.
void MoveClockTo(Instant time);

/// From now on the virtual clock, set to this time, moves by MoveClockTo alone. The next four serve whoever calls that.
void TakeOverClock(Instant time);

/// Whether a handler, or the thread that made the clock, sleeps.
bool IsSleeperDue();

/// Whether the thread is one of those two, and not in a wait of the platform layer.
bool IsHeldUpElsewhere(DWORD threadId);

/// Lets the threads that poll objects look at them now.
void WakePollers();

/// How often a wait has ended by an object that needs polling.
std::uint64_t CountPolledObjectsTaken();

/// The objects of one call of a wait function.
class ObjectWait {
public:
    explicit ObjectWait(std::span<const HANDLE> handles);

    /// False when a handle is not that of a waitable object; the last error is set.
    bool IsValid() const;

    /// The result for the first signalled object, which is taken; WAIT_TIMEOUT when there is none.
    DWORD TryAcquire();

    /// Like Block, and also returns when an object may have changed, or a window timer is due.
    void BlockUntil(Lock& lock, Instant deadline, Instant nextTimer = kNever);

private:
    void StopPolling();

    std::vector<std::shared_ptr<Waitable>> m_objects;
    Instant m_pollPeriod = std::chrono::milliseconds(1);
};

} // namespace Platform
