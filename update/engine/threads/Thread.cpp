#include "update/engine/threads/Thread.h"

#include "platform/sync/Sync.h"

namespace UpdateUtil {

Thread::Thread(std::function<void()> job, ErrorHandler onError)
    : m_job(std::move(job)), m_onError(std::move(onError)),
      m_stopEvent(CreateEventW(nullptr, /*manualReset*/ TRUE, /*initialState*/ FALSE, nullptr)) {}

void Thread::Start() {
    if (IsRunning())
        return;

    m_thread.reset(CreateThread([this] { Run(); }));
    if (!m_thread)
        Report("can't start a thread");
}

void Thread::Stop() {
    if (!IsRunning())
        return;

    SetEvent(GetStopEvent());
    WaitForSingleObject(m_thread.get(), INFINITE);
    m_thread.reset();
    ResetEvent(GetStopEvent());
}

bool Thread::IsWorking() const {
    return IsRunning() && WaitForSingleObject(m_thread.get(), 0) == WAIT_TIMEOUT;
}

void Thread::Run() const try { m_job(); } catch (const std::system_error& error) {
    Report(error.what());
} catch (...) {
    // A stop, or an error that the job has not cared for.
}

void Thread::Report(const std::string& error) const {
    if (m_onError)
        m_onError(error);
}

} // namespace UpdateUtil
