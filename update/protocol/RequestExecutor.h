#pragma once

#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

class CurrentServerHolder;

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
    ///  - Tesvil::exception "Repeater tries exhausted", reported too, and the server is then excluded;
    ///  - Tesvil::exception "no current server".
    void Execute(const Request& request, HANDLE stopEvent) const;

private:
    IRequestContext& m_context;
    CurrentServerHolder& m_holder;
};

} // namespace UpdateUtil
