#pragma once

#include "update/http/up_server_descr.h"

#include <optional>

// Where a proxy may be found when the user has set none. A source asks until it has an answer, and keeps that one.

namespace UpdateUtil {

/// What the system's settings say of a server. When they say to go directly, the proxy has no host.
class SystemProxySource {
public:
    explicit SystemProxySource(std::wstring serverUrl) : m_serverUrl(std::move(serverUrl)) {}

    std::optional<AtlHttpClient::up_proxy_descr> Get();

private:
    std::wstring m_serverUrl;
    std::optional<AtlHttpClient::up_proxy_descr> m_proxy;
};

/// What the older update client used. A password without a login is dropped.
class OldClientProxySource {
public:
    std::optional<AtlHttpClient::up_proxy_descr> Get();

    /// When there are no such options it is false, and changes nothing.
    bool GetCredentials(std::wstring& login, std::wstring& password);

private:
    std::optional<AtlHttpClient::up_proxy_descr> m_proxy;
};

} // namespace UpdateUtil
