#include "update/http/client/CUpdHttpClient.h"

#include "core/text/Conversion.h"
#include "update/http/engine/AuthObjects.h"

namespace AtlHttpClient {

CUpdHttpClient::CUpdHttpClient(const up_server_descr& server, HANDLE stopEvent)
    : m_localAddress(server.local_address),
      m_ports(server.min_port == 0 ? nullptr : &LocalPortPool::Instance(server.min_port, server.max_port)),
      m_stopEvent(stopEvent) {
    const up_proxy_descr proxy = ResolveProxy(server.proxy, server.url);
    const std::string login = WideToAnsi(proxy.login), password = WideToAnsi(proxy.password);
    std::string host = WideToAnsi(proxy.host);
    const auto kind = Platform::TakeProxyKind(host).value_or(Platform::ProxyKind::Http);
    SetProxy({kind, host, proxy.port, proxy.use_auth ? login : "", password});

    if (proxy.use_auth && proxy.use_ntlm)
        AddAuthObject("NTLM", std::make_unique<UpdATLEx::CNTLMAuthObject>());
    if (!proxy.use_auth || proxy.use_ntlm)
        return;
    AddAuthObject("digest", std::make_unique<UpdATLEx::CDigestAuthObject>(login, password));
    AddAuthObject("basic", std::make_unique<UpdATLEx::CBasicAuthObject>(login, password));
}

bool CUpdHttpClient::PrepareSocket(Socket& socket) {
    if (!m_ports)
        return m_localAddress.empty() || socket.Bind(m_localAddress, 0);

    const std::optional<std::uint16_t> port = m_ports->Acquire(m_stopEvent);
    if (!port)
        return false;
    m_localPort.emplace(*m_ports, *port);
    return socket.Bind(m_localAddress, *port);
}

} // namespace AtlHttpClient
