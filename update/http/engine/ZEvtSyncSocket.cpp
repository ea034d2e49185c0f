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

bool ZEvtSyncSocket::StartTls(const std::string& host) {
    m_tls = std::make_unique<TlsClient>(*m_socket, host);
    const bool hasBegun = m_tls->Begin(Wait());
    if (!hasBegun)
        Close();
    return hasBegun;
}

SocksAnswer ZEvtSyncSocket::GoOnThroughSocks(const Platform::ProxyServer& proxy, const std::string& host,
                                             std::uint16_t port) {
    const SocksAnswer answer = OpenThroughSocks(*m_socket, proxy, host, port, Wait());
    if (answer != SocksAnswer::Opened)
        Close();
    return answer;
}

void ZEvtSyncSocket::Close() {
    if (!m_socket)
        return;
    m_tls.reset();
    m_socket.reset();
    AfterClose();
}

bool ZEvtSyncSocket::IsPublic(const std::string& host) const {
    return std::ranges::all_of(ResolveHost(host, 0, Wait()), &SocketAddress::IsPublic);
}

bool ZEvtSyncSocket::Write(std::string_view bytes) {
    m_pace = {};
    return m_socket && (m_tls ? m_tls->Send(bytes, Wait()) : m_socket->Send(bytes, Wait()));
}

std::optional<std::size_t> ZEvtSyncSocket::Read(std::span<char> buffer) {
    if (!m_socket)
        return std::nullopt;
    const auto received = m_tls ? m_tls->Receive(buffer, Wait()) : m_socket->Receive(buffer, Wait());
    return received && m_pace.Keeps(*received, m_timeout) ? received : std::nullopt;
}

} // namespace UpdATLEx
