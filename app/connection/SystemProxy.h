#pragma once

#include <string>

struct SystemProxy {
    /// A host, or the address of another kind of proxy (Platform::ProxyServer). Empty when the system has no proxy for
    /// that server; then there is nothing else.
    std::wstring host;
    int port = 0;
    /// Empty unless the system's settings name one.
    std::wstring login;
    std::wstring password;
};

/// What the system's settings say of a server, given as a URL or a host, for requests of that scheme. It may wait
/// seconds for a name server.
SystemProxy GetSystemProxyForScheme(const std::wstring& serverUrl, const std::wstring& scheme);
