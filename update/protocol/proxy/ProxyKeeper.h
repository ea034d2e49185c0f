#pragma once

#include "update/protocol/IRequestContext.h"

namespace UpdateUtil {

/// With the stored credentials, if the proxy takes any.
AtlHttpClient::up_proxy_descr ToProxyParams(const VeskUtil::ConnectionOptions::ProxyOptions& options);

/// The engine's view of the program's proxy settings. One worker at a time uses it. Its questions wait for the owner's
/// thread, and throw InterruptedException on the stop or when the owner drops them.
class ProxyKeeper {
public:
    explicit ProxyKeeper(IRequestContext& context) : m_context(context) {}

    AtlHttpClient::up_proxy_descr GetProxyParams(const std::wstring& serverUrl, HANDLE stopEvent);

    /// Has the user asked for login and password, again or for the first time, if the last answer was a proxy that
    /// takes them. True when the user has given some; GetProxyParams then has them.
    bool RefreshAuthentication(HANDLE stopEvent);

    /// Makes these the program's proxy settings.
    static void Adopt(const AtlHttpClient::up_proxy_descr& proxy);

private:
    IRequestContext& m_context;
    std::shared_ptr<VeskUtil::ConnectionOptions::ProxyOptions> m_options;
};

} // namespace UpdateUtil
