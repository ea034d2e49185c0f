#pragma once

#include <cstdint>
#include <string>

namespace AtlHttpClient {

struct up_proxy_descr {
    /// Empty, or port 0, for none. Also the address of another kind of proxy (Platform::ProxyServer).
    std::wstring host;
    int port = 0;
    /// In place of host and port, what the system's settings say of the server; also the login, without use_auth.
    bool use_system_proxy = false;
    bool use_auth = false;
    /// With use_auth: the logged-on user's own credentials in place of login and password.
    bool use_ntlm = false;
    std::wstring login;
    std::wstring password;
};

/// A server, and the way to it.
struct up_server_descr {
    std::wstring url; ///< The requests' paths are appended to it.
    up_proxy_descr proxy;
    /// Our end of the connection: dotted IPv4 text or empty for any, and a range of ports unless min_port is 0.
    std::string local_address;
    std::uint16_t min_port = 0;
    std::uint16_t max_port = 0;
};

/// The proxy as it is for that address: without use_system_proxy, and with no host where there is none to use.
up_proxy_descr ResolveProxy(up_proxy_descr proxy, const std::wstring& url);

} // namespace AtlHttpClient
