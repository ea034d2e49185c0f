#pragma once

#include "platform/net/Socket.h"

#include <memory>

namespace UpdATLEx {

/// A connection that can be opened again. Every wait ends after the time-out, or at once when the stop event is set.
class ZEvtSyncSocket {
public:
    ZEvtSyncSocket() = default;
    virtual ~ZEvtSyncSocket() = default;

    /// True at once when it is open. Tries each address of the host in turn.
    bool Connect(const std::string& host, std::uint16_t port);
    bool IsConnected() const { return m_socket != nullptr; }
    void Close();

    bool Write(std::string_view bytes);
    /// 0 when the peer has closed the connection in order; nothing on failure.
    std::optional<std::size_t> Read(std::span<char> buffer);

protected:
    void SetTimeout(DWORD milliseconds) { m_timeout = milliseconds; }

    /// For each new socket; false gives it up.
    virtual bool PrepareSocket(Socket&) { return true; }
    virtual HANDLE GetStopEvent() const { return nullptr; }
    virtual void AfterClose() {}

private:
    SocketWait Wait() const { return {m_timeout, GetStopEvent()}; }

    std::unique_ptr<Socket> m_socket;
    DWORD m_timeout = INFINITE;
};

} // namespace UpdATLEx
