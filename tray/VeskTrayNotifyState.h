#pragma once

#include "update/engine/threads/Thread.h"

/// Watches the main program, which signals an event when it starts and when it has closed.
class VeskTrayNotifyState {
public:
    /// The function hears, on the watching thread, whether the program runs now.
    explicit VeskTrayNotifyState(std::function<void(bool isRunning)> onChange);

private:
    void Run() const;

    const std::function<void(bool isRunning)> m_onChange;
    const Tesvil::unique_handle m_informEvent;
    UpdateUtil::Thread m_thread;
};
