#pragma once

#include <atomic>
#include <functional>
#include <thread>

/// While it exists, SIGTERM and SIGINT end the message loop of the thread that made it, after the call that is running.
/// SIGHUP, by which services are asked for what this one doesn't do, is only told, on another thread.
class ControlSignals {
public:
    explicit ControlSignals(std::function<void()> onBadRequest);
    ControlSignals(const ControlSignals&) = delete;
    ControlSignals& operator=(const ControlSignals&) = delete;
    ~ControlSignals();

    bool StopRequested() const { return m_stopRequested; }

private:
    void Listen();

    const std::function<void()> m_onBadRequest;
    const unsigned m_loopThread;
    std::atomic<bool> m_stopRequested = false;
    std::thread m_listener;
};
