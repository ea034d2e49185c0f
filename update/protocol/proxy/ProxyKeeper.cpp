#include "update/protocol/proxy/ProxyKeeper.h"

#include "core/log/Log.h"
#include "update/protocol/proxy/Reply.h"
#include "update/protocol/servers/ServerAddresses.h"

namespace UpdateUtil {

using AtlHttpClient::up_proxy_descr;
using VeskUtil::ConnectionOptions;
using AuthType = ConnectionOptions::AuthType;
using Options = std::shared_ptr<ConnectionOptions::ProxyOptions>;

up_proxy_descr ToProxyParams(const ConnectionOptions::ProxyOptions& options) {
    if (!options.useProxy)
        return {};

    up_proxy_descr proxy{options.address, options.port};
    if (options.authType == AuthType::Transparent)
        proxy.use_auth = proxy.use_ntlm = true;
    if (options.authType != AuthType::Custom)
        return proxy;

    if (const auto credentials = options.RequestAuthData(/*askUser*/ false, {})) {
        proxy.use_auth = true;
        proxy.login = credentials->login;
        proxy.password = credentials->password;
    }
    return proxy;
}

up_proxy_descr ProxyKeeper::GetProxyParams(const std::wstring& serverUrl, HANDLE stopEvent) {
    m_options = Reply<Options>::Await(stopEvent, [&](auto reply) {
        m_context.GetProxyOptionsRequest()(GetServerHost(serverUrl), L"HTTP",
                                           [reply](Options options) { reply->Give(std::move(options)); });
    });
    return m_options ? ToProxyParams(*m_options) : up_proxy_descr();
}

bool ProxyKeeper::RefreshAuthentication(HANDLE stopEvent) {
    if (!m_options || !m_options->TakesLogin())
        return false;

    return Reply<bool>::Await(stopEvent, [&](auto reply) {
        m_context.PostToOwnerThread([reply, options = m_options, reason = m_context.GetNeedAuthText()] {
            if (reply->IsAwaited())
                reply->Give(options->RequestAuthDataAgain(reason) != nullptr);
        });
    });
}

void ProxyKeeper::Adopt(const up_proxy_descr& proxy) try {
    using Mode = ConnectionOptions::ProxyMode;
    ConnectionOptions::Set({
        .mode = proxy.use_system_proxy ? Mode::System : Mode::Custom,
        // The system's is looked up each time, and may be no host's name (Platform::ProxyServer).
        .address = proxy.use_system_proxy ? L"" : proxy.host,
        .port = proxy.port,
        .authType = proxy.use_ntlm   ? AuthType::Transparent
                    : proxy.use_auth ? AuthType::Custom
                                     : AuthType::None,
        .login = proxy.use_auth ? proxy.login : L"",
        .password = proxy.use_auth ? proxy.password : L"",
    });
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"ProxyKeeper") << "Can't store the proxy settings: " << error.what();
}

} // namespace UpdateUtil
