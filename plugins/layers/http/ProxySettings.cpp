#include "plugins/layers/http/ProxySettings.h"

#include "platform/net/SystemProxy.h"
#include "platform/text/CodePages.h"

using Platform::FromUtf8;

namespace LumoLayer {

TRegRecord FindProxy(TRegRecord settings, const std::string& url) {
    if (settings.proxyType == TRegRecord::kOwnProxy)
        return settings;
    const auto system = settings.proxyType == TRegRecord::kSystemProxy ? Platform::FindSystemProxy(url) : std::nullopt;
    settings.server = system ? FromUtf8(system->Address()) : L"";
    settings.port = system ? system->port : settings.port;
    if (system && settings.user.empty()) {
        settings.user = FromUtf8(system->login);
        settings.password = FromUtf8(system->password);
    }
    return settings;
}

} // namespace LumoLayer
