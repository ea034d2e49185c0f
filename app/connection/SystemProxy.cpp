#include "app/connection/SystemProxy.h"

#include "core/text/Conversion.h"
#include "platform/net/SystemProxy.h"

#include <boost/algorithm/string.hpp>

SystemProxy GetSystemProxyForScheme(const std::wstring& serverUrl, const std::wstring& scheme) {
    const std::string url = WideToAnsi(serverUrl);
    const std::size_t slashes = url.find("://");
    const std::string address = slashes == url.npos ? "://" + url : url.substr(slashes);
    const auto proxy =
        Platform::FindSystemProxy(boost::to_lower_copy(WideToAnsi(scheme), std::locale::classic()) + address);
    if (!proxy)
        return {};
    return {AnsiToWide(proxy->Address()), proxy->port, AnsiToWide(proxy->login), AnsiToWide(proxy->password)};
}
