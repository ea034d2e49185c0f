#pragma once

#include <optional>
#include <string>

// The one place that knows which proxy the system wants: what the desktop's settings say (in KDE its own, kioslaverc,
// and then or elsewhere GNOME's, org.gnome.system.proxy) or, when they name none, http_proxy, https_proxy, all_proxy
// and no_proxy of the environment.

namespace Platform {

/// How one talks with a proxy.
enum class ProxyKind {
    Http,
    Https, ///< HTTP over TLS
    Socks, ///< version 5
};

struct ProxyServer {
    /// The host alone for HTTP, and the others as "https://HOST" and "socks5h://HOST", where the name of the kind is as
    /// libcurl has it. So a text that names a proxy's host can name one of any kind.
    std::string Address() const;

    ProxyKind kind = ProxyKind::Http;
    std::string host; ///< An IPv6 address in brackets.
    int port = 0;
    std::string login; ///< Empty when the settings have none.
    std::string password;
};

/// Leaves only the host of such an address. Nothing for a kind that is unknown here.
std::optional<ProxyKind> TakeProxyKind(std::string& address);

/// Nothing when the address is reached directly. It may wait for the desktop's script that chooses proxies, and for a
/// name server; so not on a thread with windows.
std::optional<ProxyServer> FindSystemProxy(const std::string& url);

/// Whether the desktop leaves the choice to a script (PAC) that nothing here can run. All is then reached directly. It
/// may take three seconds.
bool IsProxyScriptIgnored();

/// Whether a text can be a proxy's host: a name, or a numeric address, IPv6 in brackets. Nothing is looked up.
bool IsHostName(const std::wstring& text);

} // namespace Platform
