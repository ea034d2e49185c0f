#include "plugins/layers/http/Hosts.h"

#include "platform/system/CodePages.h"

#include <memory>

#include <curl/curl.h>

namespace LumoLayer {

std::string HostOf(const std::wstring& url) {
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    char* found = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, Platform::ToUtf8(url).c_str(), CURLU_URLENCODE) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &found, 0) != CURLUE_OK)
        return {};
    std::string host = found;
    curl_free(found);
    host.erase(host.find_last_not_of('.') + 1); // of a name that is complete
    for (char& unit : host)
        unit |= unit >= 'A' && unit <= 'Z' ? 0x20 : 0;
    return host;
}

} // namespace LumoLayer
