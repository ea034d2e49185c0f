#include "update/http/up_server_descr.h"

#include "app/connection/SystemProxy.h"

#include <utility>

namespace AtlHttpClient {

up_proxy_descr ResolveProxy(up_proxy_descr proxy, const std::wstring& url) {
    if (std::exchange(proxy.use_system_proxy, false)) {
        const SystemProxy system = GetSystemProxyForScheme(url, L"HTTP");
        proxy.host = system.host;
        proxy.port = system.port;
        if (!proxy.use_auth && !system.login.empty()) {
            proxy.use_auth = true;
            proxy.login = system.login;
            proxy.password = system.password;
        }
    }
    if (proxy.port == 0)
        proxy.host.clear();
    return proxy;
}

} // namespace AtlHttpClient
