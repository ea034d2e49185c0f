#include "update/http/engine/ZEvtSyncSocket.h"

namespace UpdATLEx {

bool ZEvtSyncSocket::Connect(const std::string& host, std::uint16_t port) {
    if (m_socket)
        return true;

    for (const SocketAddress& address : ResolveHost(host, port, Wait())) {
        m_socket = std::make_unique<Socket>(address);
        if (PrepareSocket(*m_socket) && m_socket->Connect(Wait()))
            return true;
        Close();
    }
    return false;
}

void ZEvtSyncSocket::Close() {
    if (!m_socket)
        return;
    m_socket.reset();
    AfterClose();
}

bool ZEvtSyncSocket::Write(std::string_view bytes) {
    return m_socket && m_socket->Send(bytes, Wait());
}

std::optional<std::size_t> ZEvtSyncSocket::Read(std::span<char> buffer) {
    return m_socket ? m_socket->Receive(buffer, Wait()) : std::nullopt;
}

} // namespace UpdATLEx
