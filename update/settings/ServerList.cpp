#include "update/settings/ServerList.h"

#include "core/registry/RegistryWrite.h"
#include "core/system/Publisher.h"
#include "platform/settings/RegistryBatch.h"
#include "update/settings/OldClientOptions.h"
#include "update/settings/UpdateSettings.h"
#include "update/settings/store/Keys.h"

namespace UpdateUtil::RegistryHelper {
namespace {

/// Each server is the name of a value. A missing key is made.
std::vector<std::wstring> ReadCustomServers() try {
    if (!kServersKey.Exists())
        VeskCommon::RegistryWrite(kServersKey.hive, kServersKey.path);

    std::vector<std::wstring> servers;
    const VeskCommon::RegistryRead key(kServersKey.hive, kServersKey.path);
    key.FindStringValue([&](const std::wstring& name, const std::wstring&) {
        if (!name.empty())
            servers.push_back(name);
        return false;
    });
    return servers;
} catch (const std::exception&) {
    return {};
}

} // namespace

ServerList GetDefaultServers() {
    return std::make_shared<std::vector<std::wstring>>(GetPublisher().updateServers);
}

ServerList GetServerList(bool customOnly) {
    if (!customOnly && GetUseDefaultServers())
        return GetDefaultServers();
    if (!kSettingsKey.Exists())
        ApplyOldUpdateClientOptions();

    const ServerList servers = std::make_shared<std::vector<std::wstring>>(ReadCustomServers());
    return !customOnly && servers->empty() ? GetDefaultServers() : servers;
}

void WriteCustomServers(const ServerList& servers) try {
    if (!servers)
        return;

    // In one step, or a reader would find no servers meanwhile and turn to the built-in ones.
    Platform::RegistryBatch batch;
    RegDeleteTreeW(kServersKey.hive, kServersKey.path);
    VeskCommon::RegistryWrite key(kServersKey.hive, kServersKey.path);
    for (const std::wstring& address : *servers)
        key.SetString(address, L"");
    batch.Commit();
} catch (const std::exception&) {
    // The earlier list stays.
}

} // namespace UpdateUtil::RegistryHelper
