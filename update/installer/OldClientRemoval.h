#pragma once

#include "update/engine/threads/Thread.h"

#include <atomic>

/// Keeps the older update client's options for the whole machine, and then removes the older update centre: by the
/// installation service, or else with the program's own rights. It works on a thread of its own.
class OldClientRemoval {
public:
    /// False when the machine has neither of the two.
    static bool IsNeeded();

    /// Starts at once. The function is called on the removal's thread, when IsRunning has become false.
    explicit OldClientRemoval(std::function<void()> onEnd);

    bool IsRunning() const { return m_isRunning; }

private:
    void Run();

    const std::function<void()> m_onEnd;
    std::atomic<bool> m_isRunning = true;
    /// Its end is waited for: an uninstallation can't be broken off.
    UpdateUtil::Thread m_thread;
};
