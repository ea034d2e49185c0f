#pragma once

#include "update/protocol/proxy/ProxyAuthCursor.h"
#include "update/protocol/proxy/ProxyKeeper.h"

#include <optional>

namespace UpdateUtil {

/// The system's proxy and then the older client's, each with every way to log in.
class ProxyCandidateEnumerator {
public:
    explicit ProxyCandidateEnumerator(const std::wstring& serverUrl);

    /// `skipSource` passes over the remaining ways to log in at the proxy that was given last.
    std::optional<AtlHttpClient::up_proxy_descr> Next(bool skipSource);

private:
    using Source = std::function<std::optional<AtlHttpClient::up_proxy_descr>()>;

    void NextSource();

    std::vector<Source> m_sources;
    std::size_t m_source = 0;
    ProxyAuthCursor m_cursor;
    bool m_isFirstCall = true;
};

/// What else to try when a search has found no server. A user who has proxy settings is asked for the login that the
/// proxy wants. For one who has none, the proxies that the machine knows are tried. If the system's refuses them all,
/// it becomes the user's settings, and the user is asked too.
class ProxyCandidates {
public:
    ProxyCandidates(ProxyKeeper& keeper, std::wstring serverUrl);

    /// Nothing when there is no more to try. It waits and throws as the keeper does.
    std::optional<AtlHttpClient::up_proxy_descr> Next(bool authenticationFailed, HANDLE stopEvent);

    /// The last one has worked. If it was found on the machine, it becomes the user's settings.
    void AdoptChosen() const;

private:
    std::optional<AtlHttpClient::up_proxy_descr> NextKnown(bool authenticationFailed, HANDLE stopEvent);
    std::optional<AtlHttpClient::up_proxy_descr> AskUser(HANDLE stopEvent);

    ProxyKeeper& m_keeper;
    std::wstring m_serverUrl;
    std::optional<ProxyCandidateEnumerator> m_knownProxies; ///< Only for a user without settings.
    std::optional<AtlHttpClient::up_proxy_descr> m_chosen;
    bool m_systemProxyRefuses = false;
};

} // namespace UpdateUtil
