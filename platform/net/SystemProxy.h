#pragma once

#include <optional>
#include <string>

// The one place that knows which proxy the system wants: what the desktop's settings say (GNOME's,
// org.gnome.system.proxy) or, when they name none, http_proxy, https_proxy, all_proxy and no_proxy of the environment.

namespace Platform {

struct ProxyServer {
    bool isSocks = false; ///< Version 5; otherwise it speaks HTTP.
    std::string host;     ///< An IPv6 address in brackets.
    int port = 0;
    std::string login; ///< Empty when the settings have none.
    std::string password;
};

/// Nothing when the address is reached directly. It may wait for the desktop's script that chooses proxies, and for a
/// name server; so not on a thread with windows.
std::optional<ProxyServer> FindSystemProxy(const std::string& url);

/// Whether a text can be a proxy's host: a name, or a numeric address, IPv6 in brackets. Nothing is looked up.
bool IsHostName(const std::wstring& text);

} // namespace Platform
