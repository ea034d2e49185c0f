#include "update/protocol/proxy/ProxyCandidates.h"

#include "update/protocol/proxy/ProxySources.h"

namespace UpdateUtil {

using AtlHttpClient::up_proxy_descr;

ProxyCandidateEnumerator::ProxyCandidateEnumerator(const std::wstring& serverUrl)
    : m_sources{std::bind_front(&SystemProxySource::Get, SystemProxySource(serverUrl)),
                std::bind_front(&OldClientProxySource::Get, OldClientProxySource())},
      m_cursor(MakeProxyAuthVariants(std::bind_front(&OldClientProxySource::GetCredentials, OldClientProxySource()))) {}

void ProxyCandidateEnumerator::NextSource() {
    ++m_source;
    m_cursor.Reset();
}

std::optional<up_proxy_descr> ProxyCandidateEnumerator::Next(bool skipSource) {
    if (!std::exchange(m_isFirstCall, false) && skipSource)
        NextSource();

    while (m_source < m_sources.size()) {
        auto proxy = m_sources[m_source]();
        if (!proxy || m_cursor.Exhausted())
            NextSource();
        else if (m_cursor.ApplyNext(*proxy))
            return proxy;
    }
    return std::nullopt;
}

ProxyCandidates::ProxyCandidates(ProxyKeeper& keeper, std::wstring serverUrl)
    : m_keeper(keeper), m_serverUrl(std::move(serverUrl)) {
    if (!VeskUtil::ConnectionOptions::HasStoredSettings())
        m_knownProxies.emplace(m_serverUrl);
}

std::optional<up_proxy_descr> ProxyCandidates::Next(bool authenticationFailed, HANDLE stopEvent) {
    if (m_knownProxies)
        m_chosen = NextKnown(authenticationFailed, stopEvent);
    else
        m_chosen = authenticationFailed ? AskUser(stopEvent) : std::nullopt;
    return m_chosen;
}

std::optional<up_proxy_descr> ProxyCandidates::NextKnown(bool authenticationFailed, HANDLE stopEvent) {
    m_systemProxyRefuses |= authenticationFailed && m_chosen && m_chosen->use_system_proxy && !m_chosen->host.empty();
    auto next = m_knownProxies->Next(!authenticationFailed);
    if (next || !m_systemProxyRefuses)
        return next;

    m_knownProxies.reset();
    ProxyKeeper::Adopt({.use_system_proxy = true});
    m_keeper.GetProxyParams(m_serverUrl, stopEvent);
    return AskUser(stopEvent);
}

std::optional<up_proxy_descr> ProxyCandidates::AskUser(HANDLE stopEvent) {
    if (!m_keeper.RefreshAuthentication(stopEvent))
        return std::nullopt;
    return m_keeper.GetProxyParams(m_serverUrl, stopEvent);
}

void ProxyCandidates::AdoptChosen() const {
    // What the user has typed is stored already. Storing it again would turn "the system's proxy" into a fixed address.
    if (m_chosen && m_knownProxies)
        ProxyKeeper::Adopt(*m_chosen);
}

} // namespace UpdateUtil
