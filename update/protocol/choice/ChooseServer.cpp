#include "update/protocol/choice/ChooseServer.h"

#include "core/text/Conversion.h"
#include "core/text/RussianCase.h"
#include "update/protocol/SimpleRequests.h"
#include "update/protocol/Stopping.h"
#include "update/protocol/choice/ServerFreshness.h"

namespace UpdateServerLib {

using namespace FastestServerLookup;

namespace {

constexpr DWORD kProxyCheckTimeout = 3000;

bool IsLanServer(const std::wstring& server) {
    return !server.empty() && EqualNoCase(server, GetLanServerAddress());
}

void RemoveLanServer(std::vector<std::wstring>& servers, std::vector<ProtocolVersion>& protocols) {
    for (std::size_t i = servers.size(); i-- > 0;) {
        if (IsLanServer(servers[i])) {
            servers.erase(servers.begin() + i);
            protocols.erase(protocols.begin() + i);
        }
    }
}

/// One refusal is enough: a proxy may lock an account for which it gets a wrong password from all checks at once.
bool PassesProxy(std::vector<std::wstring> servers, const ProxyParams& proxy, HANDLE stopEvent, bool& refused) {
    if (servers.size() <= 1)
        return true;

    if (const auto lan = std::ranges::find(servers, GetLanServerAddress()); lan != servers.end())
        servers.erase(lan);
    return CheckProxyAuthentication(servers, proxy, stopEvent, refused, kProxyCheckTimeout);
}

Candidate PingCandidate(const std::wstring& server, const ProxyParams& proxy) {
    return {server, std::bind_front(Ping, server, proxy), ProtocolVersion::PlainFiles};
}

Candidate InfolistCandidate(const std::wstring& server, const ProxyParams& proxy) {
    return {server, std::bind_front(RequestInfolistCurl, server, proxy), ProtocolVersion::Preparing};
}

/// One that answers, but breaks off here, must not end the choice.
bool IsLanServerFresh(HANDLE stopEvent) try {
    return CheckServerFreshness(GetLanServerAddress(), {}, stopEvent);
} catch (const Curl::Error::Interruption&) {
    throw;
} catch (const Tesvil::exception&) {
    return false;
}

} // namespace

const std::wstring& GetLanServerAddress() {
    static const std::wstring address = [] {
        const std::wstring domain = AnsiToWide(std::getenv("USERDNSDOMAIN"));
        return domain.empty() ? domain : L"http://velmupdate." + domain + L"/ver3";
    }();
    return address;
}

std::vector<Candidate> BuildServerCandidates(const ProxyParams& proxy, const std::vector<std::wstring>& servers,
                                             const std::vector<ProtocolVersion>& protocols,
                                             const std::wstring& preferred) {
    std::vector<Candidate> candidates;
    for (std::size_t i = 0; i < servers.size(); ++i) {
        if (!preferred.empty() && EqualNoCase(servers[i], preferred)) {
            candidates.insert(candidates.begin(), PingCandidate(servers[i], proxy));
            break;
        }

        const ProtocolVersion expected = protocols.at(i);
        if (expected == ProtocolVersion::Unknown || expected == ProtocolVersion::Preparing)
            candidates.push_back(InfolistCandidate(servers[i], proxy));
        if (expected == ProtocolVersion::Unknown || expected == ProtocolVersion::PlainFiles)
            candidates.push_back(PingCandidate(servers[i], proxy));
    }
    return candidates;
}

ServerChoice ChooseServer(std::vector<std::wstring> servers, std::vector<ProtocolVersion> protocols,
                          const AtlHttpClient::up_proxy_descr& proxy, HANDLE stopEvent) try {
    const std::wstring& lan = GetLanServerAddress();
    const ProxyParams params = MakeProxyParams(proxy);
    if (UpdateUtil::IsStopped(stopEvent))
        return {{.stopped = true}};
    if (bool refused = false; !PassesProxy(servers, params, stopEvent, refused))
        return {{.authenticationFailed = refused}};

    const LookupResult first = FindFastestServer(BuildServerCandidates(params, servers, protocols, lan), stopEvent);
    if (!IsLanServer(first.server))
        return {first, proxy};
    if (IsLanServerFresh(stopEvent))
        return {first};

    RemoveLanServer(servers, protocols);
    LookupResult second = FindFastestServer(BuildServerCandidates(params, servers, protocols, {}), stopEvent);
    second.unavailableServers.push_back(lan);
    return {second, proxy};
} catch (const Curl::Error::Interruption&) {
    return {{.stopped = true}};
}

} // namespace UpdateServerLib
