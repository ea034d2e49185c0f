#include "update/http/engine/ZEvtSyncSocket.h"

namespace UpdATLEx {

bool ZEvtSyncSocket::Connect(const std::string& host, std::uint16_t port, bool onlyPublic) {
    if (m_socket)
        return true;

    for (const SocketAddress& address : ResolveHost(host, port, Wait())) {
        m_isPeerPublic = address.IsPublic();
        if (onlyPublic && !m_isPeerPublic)
            continue;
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

bool ZEvtSyncSocket::IsPublic(const std::string& host) const {
    return std::ranges::all_of(ResolveHost(host, 0, Wait()), &SocketAddress::IsPublic);
}

bool ZEvtSyncSocket::Write(std::string_view bytes) {
    m_pace = {};
    return m_socket && m_socket->Send(bytes, Wait());
}

std::optional<std::size_t> ZEvtSyncSocket::Read(std::span<char> buffer) {
    const std::optional<std::size_t> received = m_socket ? m_socket->Receive(buffer, Wait()) : std::nullopt;
    return received && m_pace.Keeps(*received, m_timeout) ? received : std::nullopt;
}

} // namespace UpdATLEx
