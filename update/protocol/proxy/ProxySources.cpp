#include "update/protocol/proxy/ProxySources.h"

#include "app/connection/SystemProxy.h"
#include "update/settings/OldClientOptions.h"

namespace UpdateUtil {

using AtlHttpClient::up_proxy_descr;

std::optional<up_proxy_descr> SystemProxySource::Get() {
    if (m_proxy)
        return m_proxy;

    const SystemProxy found = GetSystemProxyForScheme(m_serverUrl, L"HTTP");
    m_proxy = up_proxy_descr{.host = found.host,
                             .port = found.port,
                             .use_system_proxy = true,
                             .login = found.login,
                             .password = found.password};
    return m_proxy;
}

std::optional<up_proxy_descr> OldClientProxySource::Get() {
    RegistryHelper::OldProxyOptions options;
    if (m_proxy || !RegistryHelper::ReadOldProxyOptions(options))
        return m_proxy;

    m_proxy = up_proxy_descr{
        .host = options.address.value_or(L""), .port = options.port.value_or(0), .login = options.login.value_or(L"")};
    if (!m_proxy->login.empty())
        m_proxy->password = options.password.value_or(L"");
    return m_proxy;
}

bool OldClientProxySource::GetCredentials(std::wstring& login, std::wstring& password) {
    if (!Get())
        return false;

    login = m_proxy->login;
    password = m_proxy->password;
    return true;
}

} // namespace UpdateUtil
