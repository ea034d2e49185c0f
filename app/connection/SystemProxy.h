#pragma once

#include <string>

struct SystemProxy {
    enum Kind {
        kDirect,  ///< the proxy is switched off, or the server is among its exceptions
        kProxy,   ///< the only kind with host and port
        kFailure, ///< nothing usable is set for the scheme
    };

    Kind kind = kFailure;
    std::wstring host;
    int port = 0;
};

/// What the user's "Internet Settings" say of a server, given as a URL or a host: the proxy for the scheme, or else
/// the one for all schemes. It never throws, and may wait seconds for a name server.
SystemProxy GetSystemProxyForScheme(const std::wstring& serverUrl, const std::wstring& scheme);
