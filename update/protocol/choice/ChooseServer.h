#pragma once

#include "update/http/up_server_descr.h"
#include "update/protocol/choice/FastestServerLookup.h"

namespace UpdateServerLib {

struct ServerChoice : FastestServerLookup::LookupResult {
    /// The way to that server.
    AtlHttpClient::up_proxy_descr proxy;
};

/// The server in the user's own network, by the environment's USERDNSDOMAIN at the first call; empty without one.
const std::wstring& GetLanServerAddress();

/// A check for each protocol that a server may speak. The preferred server, which may be empty, comes first, is only
/// pinged, and ends the list: servers after it get no check.
std::vector<FastestServerLookup::Candidate> BuildServerCandidates(const ProxyParams& proxy,
                                                                  const std::vector<std::wstring>& servers,
                                                                  const std::vector<ProtocolVersion>& protocols,
                                                                  const std::wstring& preferred);

/// The server that answers first; there is a protocol to expect for each. The LAN server is reached without the proxy,
/// and wins only while its data are fresh.
ServerChoice ChooseServer(std::vector<std::wstring> servers, std::vector<ProtocolVersion> protocols,
                          const AtlHttpClient::up_proxy_descr& proxy, HANDLE stopEvent);

} // namespace UpdateServerLib
