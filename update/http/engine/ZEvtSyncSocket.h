#pragma once

#include "platform/net/Socks.h"
#include "platform/net/TlsClient.h"
#include "update/http/engine/Pace.h"

#include <memory>

namespace UpdATLEx {

/// A connection that can be opened again. Every wait ends after the time-out, or at once when the stop event is set.
/// A peer that trickles counts as silent: each 64 KB, or what is left, must come within the time-out, too.
class ZEvtSyncSocket {
public:
    ZEvtSyncSocket() = default;
    virtual ~ZEvtSyncSocket() = default;

    /// True at once when it is open. Tries each address of the host in turn, or only those on the Internet.
    bool Connect(const std::string& host, std::uint16_t port, bool onlyPublic = false);
    bool IsConnected() const { return m_socket != nullptr; }
    void Close();

    // Of a connection that has just been opened to a proxy, which is closed when they fail
    bool StartTls(const std::string& host);
    SocksAnswer GoOnThroughSocks(const Platform::ProxyServer& proxy, const std::string& host, std::uint16_t port);

    bool Write(std::string_view bytes);
    /// 0 when the peer has closed the connection in order; nothing on failure.
    std::optional<std::size_t> Read(std::span<char> buffer);

    /// Whether the last connection led to the Internet.
    bool IsPeerPublic() const { return m_isPeerPublic; }
    /// Whether one to that host would. A name that is not known here counts as public.
    bool IsPublic(const std::string& host) const;

protected:
    void SetTimeout(DWORD milliseconds) { m_timeout = milliseconds; }

    /// For each new socket; false gives it up.
    virtual bool PrepareSocket(Socket&) { return true; }
    virtual HANDLE GetStopEvent() const { return nullptr; }
    virtual void AfterClose() {}

private:
    SocketWait Wait() const { return {m_timeout, GetStopEvent()}; }

    std::unique_ptr<Socket> m_socket;
    std::unique_ptr<TlsClient> m_tls; ///< Null where nothing is enciphered.
    bool m_isPeerPublic = false;
    DWORD m_timeout = INFINITE;
    Pace m_pace;
};

} // namespace UpdATLEx
