#pragma once

#include "update/engine/threads/Thread.h"

/// Waits for the end of one installation of updates, by whichever program of the machine.
class ThreadVeskUpdate {
public:
    /// The function is called once, on the waiting thread.
    explicit ThreadVeskUpdate(std::function<void()> onFinished);

private:
    void Run() const;
    /// False when the thread is to end.
    bool Await(HANDLE event) const;

    const std::function<void()> m_onFinished;
    const Tesvil::unique_handle m_finishedEvent;
    const Tesvil::unique_handle m_startedEvent;
    UpdateUtil::Thread m_thread;
};
