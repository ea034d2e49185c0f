#pragma once

#include "core/Exceptions.h"
#include "update/http/Requests.h"
#include "update/protocol/IRequestContext.h"

namespace UpdateServerLib {
struct DownloadTarget;
}

namespace UpdateUtil {

class CurrentServerHolder;

/// The current server has failed for good, and is excluded for a while. Another may do better.
class ServerFailedException : public Tesvil::exception {
public:
    explicit ServerFailedException(const char* message = "Repeater tries exhausted") : exception(message) {}
};

/// The server has not answered in time to what is dispensable, which is not held against it.
class SilentServerException : public Tesvil::exception {
public:
    SilentServerException() : exception("the server is silent") {}
};

/// For the handler of a failure: throws on what another file or another server would only repeat. That is a stop, a
/// proxy that refuses the login, and a full disk.
void RethrowUnlessServersFault();

/// Runs requests against the current server, which the caller has selected. Workers share it.
class RequestExecutor {
public:
    /// One try. It gives its result through what it has captured, and must itself end on the stop event.
    using Request = std::function<void(const AtlHttpClient::up_server_descr&)>;

    RequestExecutor(IRequestContext& context, CurrentServerHolder& holder) : m_context(context), m_holder(holder) {}

    AtlHttpClient::up_server_descr GetCurrentServer(HANDLE stopEvent) const;

    /// Tries up to five times, a second apart, and anew whenever the user gives the proxy other credentials. Throws
    ///  - InterruptedException on the stop;
    ///  - AtlHttpClient::auth_error_exception, reported to the context, when the proxy refuses for good;
    ///  - Tesvil::disk_full_exception, reported too, which is not the server's fault;
    ///  - ServerFailedException, reported too;
    ///  - Tesvil::exception "no current server".
    void Execute(const Request& request, HANDLE stopEvent) const { Run(request, stopEvent, nullptr); }

    /// The same for a file that the server may lack: then it throws AtlHttpClient::not_found_exception at once, which
    /// is held against nobody. The target is that of a download, of which tries that have brought something don't
    /// count. No failure of a dispensable one is held against the server, either: it throws Tesvil::exception, and
    /// after the longest silence SilentServerException at once.
    void ExecuteForFile(const Request& request, HANDLE stopEvent,
                        const UpdateServerLib::DownloadTarget* target = nullptr) const;

    /// The same for a question without which the caller goes on.
    void ExecuteDispensable(const Request& request, HANDLE stopEvent,
                            DWORD longestSilence = AtlHttpClient::UpdHttpRequest::kLongestSilence) const;

private:
    void Run(const Request& request, HANDLE stopEvent, const UpdateServerLib::DownloadTarget* target) const;

    IRequestContext& m_context;
    CurrentServerHolder& m_holder;
};

} // namespace UpdateUtil
