#pragma once

#include "core/file/UniqueHandle.h"

#include <functional>
#include <string>

namespace UpdateUtil {

/// Runs one job on a thread of the platform, once for each start. The job ends soon after its stop event is set, and
/// reports its own errors: what it throws is dropped. One thread at a time uses the object, and never the job's own,
/// except for GetStopEvent. Make it the last member of what the job works on.
class Thread {
public:
    using ErrorHandler = std::function<void(const std::string&)>;

    /// The handler hears, on either thread, when the system cannot provide a thread or a lock.
    explicit Thread(std::function<void()> job, ErrorHandler onError = {});
    ~Thread() { Stop(); }

    /// Does nothing while it counts as running.
    void Start();
    /// Sets the stop event, waits for the job's end, and clears the event.
    void Stop();

    /// From Start until Stop, also after the job's end.
    bool IsRunning() const { return m_thread != nullptr; }
    /// From Start until the job's end.
    bool IsWorking() const;

    HANDLE GetStopEvent() const { return m_stopEvent.get(); }

private:
    void Run() const;
    void Report(const std::string& error) const;

    const std::function<void()> m_job;
    const ErrorHandler m_onError;
    const Tesvil::unique_handle m_stopEvent;
    Tesvil::unique_handle m_thread;
};

} // namespace UpdateUtil
