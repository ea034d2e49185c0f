#include "update/protocol/servers/ServerAddresses.h"

#include "core/text/RussianCase.h"
#include "update/protocol/choice/ChooseServer.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

using UpdateServerLib::ProtocolVersion;

std::vector<std::wstring> GetConfiguredServers() {
    std::vector<std::wstring> servers = *RegistryHelper::GetServerList(false);
    const std::wstring& lan = UpdateServerLib::GetLanServerAddress();
    if (RegistryHelper::GetUseDefaultServers() && !lan.empty())
        servers.push_back(lan);
    return servers;
}

std::wstring GetServerHost(const std::wstring& url) {
    constexpr std::wstring_view kScheme = L"http://";
    if (!StartsWithNoCase(url, kScheme))
        return {};

    const std::wstring rest = url.substr(kScheme.size());
    return rest.substr(0, rest.find(L'/'));
}

std::vector<ProtocolVersion> GetProtocolVersions(const std::vector<std::wstring>& servers) {
    const RegistryHelper::ServerList builtIn = RegistryHelper::GetDefaultServers();
    std::vector<ProtocolVersion> versions;
    for (const std::wstring& server : servers) {
        if (std::ranges::count(*builtIn, server) == 0)
            versions.push_back(ProtocolVersion::Unknown);
        else
            versions.push_back(server.ends_with(L"/ver3") ? ProtocolVersion::PlainFiles : ProtocolVersion::Preparing);
    }
    return versions;
}

} // namespace UpdateUtil
