#pragma once

#include <functional>
#include <memory>
#include <mutex>

namespace VeskCommon {

/// Runs work on the thread that made the object, from its message loop, in the order of posting. Exceptions of the work
/// are ignored. No lock is held while it runs, so it may post, stop or destroy the object.
class PostponedExec {
public:
    /// Throws Tesvil::exception when its hidden window cannot be made.
    PostponedExec();
    ~PostponedExec();

    /// From any thread; never waits for running work. Empty work, and any after Stop, is dropped.
    void Post(std::function<void()> work);

    /// Runs what is still queued before it returns. Call it on the object's own thread.
    void Stop();
    /// The same, but what has not begun yet never runs.
    void StopAndDrop();

private:
    class Impl;

    std::mutex m_mutex;
    std::unique_ptr<Impl> m_impl;
};

} // namespace VeskCommon
