#pragma once

#include "platform/net/Socket.h"

#include <functional>
#include <memory>

/// The client's side of TLS over a socket that has connected, for a peer whom the system's certificates vouch for. As
/// with the socket, a call that has failed leaves it good only for being destroyed.
class TlsClient {
public:
    /// The peer's name, or its numeric address without brackets.
    TlsClient(Socket& socket, const std::string& host);
    ~TlsClient();

    /// Before all else.
    bool Begin(const SocketWait& wait);

    // As the socket's own
    bool Send(std::string_view bytes, const SocketWait& wait);
    std::optional<std::size_t> Receive(std::span<char> buffer, const SocketWait& wait);

private:
    struct State;

    std::optional<int> Perform(const std::function<int()>& step, const SocketWait& wait);
    bool SendPending(const SocketWait& wait);
    bool ReceiveMore(const SocketWait& wait);

    Socket& m_socket;
    std::unique_ptr<State> m_state;
};
