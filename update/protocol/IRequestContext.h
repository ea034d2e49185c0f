#pragma once

#include "app/connection/ConnectionOptions.h"
#include "update/http/up_server_descr.h"

namespace UpdateUtil {

/// Asks for the way to a host by a protocol such as "HTTP". The reply may come at once, or later on any thread.
using ProxyOptionsRequest = std::function<void(const std::wstring& host, const std::wstring& protocol,
                                               VeskUtil::ConnectionOptions::ProxyOptionsCallback reply)>;

/// What requests need of the update engine around them. Any worker thread calls it.
class IRequestContext {
public:
    /// The key by which descriptions must be signed.
    virtual const std::string& GetPublicKeyText() const = 0;

    virtual ProxyOptionsRequest GetProxyOptionsRequest() const = 0;
    /// The reason that the user is told when asked for the proxy's login again.
    virtual std::wstring GetNeedAuthText() const = 0;

    /// Runs the work later on the thread that owns the engine, or drops it.
    virtual void PostToOwnerThread(std::function<void()> work) = 0;

    /// A request has failed for good, with an exception of that text.
    virtual void ReportAuthenticationFailure(const AtlHttpClient::up_server_descr& server,
                                             const std::wstring& error) = 0;
    virtual void ReportConnectionFailure(const AtlHttpClient::up_server_descr& server, const std::wstring& error) = 0;
    /// There is no room for what the server has sent.
    virtual void ReportFullDisk() = 0;

protected:
    ~IRequestContext() = default;
};

} // namespace UpdateUtil
