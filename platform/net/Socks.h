#pragma once

#include "platform/net/Socket.h"
#include "platform/net/SystemProxy.h"

enum class SocksAnswer {
    Opened, ///< What follows goes to the host and comes from there.
    LoginRefused,
    Failed, ///< No such proxy, or it doesn't reach the host.
};

/// Asks the SOCKS proxy to which the socket has connected for the way to a host, which the proxy looks up. An IPv6
/// address is without brackets.
SocksAnswer OpenThroughSocks(Socket& socket, const Platform::ProxyServer& proxy, const std::string& host,
                             std::uint16_t port, const SocketWait& wait);
