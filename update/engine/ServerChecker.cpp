#include "update/engine/ServerChecker.h"

#include "update/protocol/Stopping.h"

#include <boost/signals2/signal.hpp>

namespace UpdateUtil {

class ServerCheckerTask {
public:
    ServerCheckerTask(AtlHttpClient::up_server_descr server, ServerChecker::Check check)
        : m_server(std::move(server)), m_check(std::move(check)) {}

    void Run() { m_result = m_check(m_server, m_cancelEvent.get()); }
    void Cancel() { SetEvent(m_cancelEvent.get()); }

    bool IsSuccessful() const { return !m_result.empty() && !IsStopped(m_cancelEvent.get()); }
    const std::wstring& GetResult() const { return m_result; }

private:
    const AtlHttpClient::up_server_descr m_server;
    const ServerChecker::Check m_check;
    const Tesvil::unique_handle m_cancelEvent{CreateEventW(nullptr, /*manualReset*/ TRUE, FALSE, nullptr)};
    std::wstring m_result;
};

/// Shared with the threads, which may outlive the checker.
struct ServerChecker::Outcome {
    void OnFinished(const ServerCheckerTask& task) {
        const std::lock_guard lock(mutex);
        const bool found = task.IsSuccessful();
        if (isDone || (!found && --unfinished > 0))
            return;

        isDone = true;
        signal(found, task.GetResult());
    }

    /// Held during the report, so that the checker's end waits for that; a listener may itself end the checker.
    std::recursive_mutex mutex;
    bool isDone = false;
    std::size_t unfinished = 0;
    boost::signals2::signal<void(bool, const std::wstring&)> signal;
};

ServerChecker::ServerChecker(const AtlHttpClient::up_server_descr& server, const std::vector<Check>& checks)
    : m_outcome(std::make_shared<Outcome>()) {
    m_outcome->unfinished = checks.size();
    for (const Check& check : checks)
        m_workers.emplace_back(std::make_shared<ServerCheckerTask>(server, check));
}

ServerChecker::~ServerChecker() {
    const std::lock_guard lock(m_outcome->mutex);
    m_outcome->isDone = true;
}

Connection ServerChecker::Connect(const std::function<void(bool, const std::wstring&)>& slot) {
    return m_outcome->signal.connect(slot);
}

void ServerChecker::Start() {
    const std::shared_ptr<Outcome> outcome = m_outcome;
    const std::lock_guard lock(outcome->mutex);
    for (auto& worker : m_workers)
        worker.Start(std::bind_front(&Outcome::OnFinished, outcome));
}

} // namespace UpdateUtil
