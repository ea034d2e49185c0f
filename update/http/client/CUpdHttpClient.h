#pragma once

#include "update/http/client/LocalPortPool.h"
#include "update/http/engine/CUpdAtlExHttpClientT.h"
#include "update/http/up_server_descr.h"

namespace AtlHttpClient {

/// The HTTP engine with the proxy, the credentials and the local end that a server's description asks for.
class CUpdHttpClient final : public UpdATLEx::CUpdAtlExHttpClientT {
public:
    /// The stop event may be null, and is not owned. Throws Tesvil::exception for a reversed range of ports.
    CUpdHttpClient(const up_server_descr& server, HANDLE stopEvent);
    ~CUpdHttpClient() override { Close(); }

private:
    bool PrepareSocket(Socket& socket) override;
    HANDLE GetStopEvent() const override { return m_stopEvent; }
    void AfterClose() override { m_localPort.reset(); }

    std::string m_localAddress;
    LocalPortPool* m_ports; ///< Null when any port will do.
    std::optional<LocalPort> m_localPort;
    HANDLE m_stopEvent;
};

} // namespace AtlHttpClient
