#pragma once

#include "platform/Types.h"
#include "update/engine/Connection.h"
#include "update/engine/threads/AsyncWorker.h"
#include "update/http/up_server_descr.h"

#include <list>

namespace UpdateUtil {

class ServerCheckerTask;

/// Tries a server in several ways at once, and reports once: the first answer, or that none has come.
class ServerChecker {
public:
    /// It fails by an empty text or an exception. It may outlive the checker, and should end on the event.
    using Check = std::function<std::wstring(const AtlHttpClient::up_server_descr& server, HANDLE cancelEvent)>;

    ServerChecker(const AtlHttpClient::up_server_descr& server, const std::vector<Check>& checks);
    /// Cancels the checks, and does not wait for them. Nothing is reported afterwards.
    ~ServerChecker();

    /// The slot runs on the thread of a check.
    [[nodiscard]] Connection Connect(const std::function<void(bool found, const std::wstring& answer)>& slot);

    /// Only once. Without checks there is never a report.
    void Start();

private:
    struct Outcome;

    const std::shared_ptr<Outcome> m_outcome;
    std::list<VeskUtil::AsyncWorker<ServerCheckerTask>> m_workers;
};

} // namespace UpdateUtil
