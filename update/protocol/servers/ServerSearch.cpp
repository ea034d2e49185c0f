#include "update/protocol/servers/ServerSearch.h"

#include "update/protocol/proxy/ProxyCandidates.h"
#include "update/protocol/servers/ServerAddresses.h"

namespace UpdateUtil {

UpdateServerLib::ServerChoice ServerSearch::Run(const std::vector<std::wstring>& servers, HANDLE stopEvent) const {
    std::optional proxy = m_keeper.GetProxyParams(servers.front(), stopEvent);
    ProxyCandidates candidates(m_keeper, servers.front());
    const auto protocols = GetProtocolVersions(servers);

    UpdateServerLib::ServerChoice choice;
    for (; proxy; proxy = candidates.Next(choice.authenticationFailed, stopEvent)) {
        choice = UpdateServerLib::ChooseServer(servers, protocols, *proxy, stopEvent);
        if (!choice.server.empty())
            candidates.AdoptChosen();
        if (!choice.server.empty() || choice.stopped)
            break;
    }
    return choice;
}

} // namespace UpdateUtil
