#pragma once

#include "platform/sync/Sync.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// What ends a wait for the network besides the network. A VirtualClock stands still until the peer has been silent for
/// five real seconds.
struct SocketWait {
    DWORD timeout = INFINITE; ///< Milliseconds in which nothing happens.
    HANDLE stopEvent = nullptr;
};

/// One address of a host, with a port.
struct SocketAddress {
    /// A host on the Internet: neither this machine, nor one in a private or local network.
    bool IsPublic() const;

    std::string bytes; ///< In the system's form.
};

/// The addresses of a name or of a literal address, in the order in which to try them. Empty when there are none, or
/// the wait ends first.
std::vector<SocketAddress> ResolveHost(const std::string& host, std::uint16_t port, const SocketWait& wait);

/// One TCP connection. After a call that has failed it is good only for being destroyed. A stop event that is set
/// fails every call, also one that need not wait.
class Socket {
public:
    /// For the family of that address. A socket that could not be made fails all calls.
    explicit Socket(const SocketAddress& peer);
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;
    ~Socket();

    /// Before Connect. The address is dotted IPv4 text, or empty for any; port 0 is any.
    bool Bind(const std::string& localAddress, std::uint16_t port);
    bool Connect(const SocketWait& wait);

    /// All of it.
    bool Send(std::string_view bytes, const SocketWait& wait);
    /// At least one byte, or 0 when the peer has closed the connection in order. Nothing on failure.
    std::optional<std::size_t> Receive(std::span<char> buffer, const SocketWait& wait);

private:
    bool Await(short events, const SocketWait& wait) const;

    SocketAddress m_peer;
    int m_descriptor;
};
