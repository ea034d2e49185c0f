#include "plugins/layers/http/Hosts.h"

#include "platform/text/CodePages.h"

#include <memory>

#include <curl/curl.h>

namespace LumoLayer {

namespace {

/// A part of an address to which these lead one after the other; empty when there is none.
std::string PartOf(std::initializer_list<std::wstring> links, CURLUPart part) {
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    for (const std::wstring& link : links)
        if (curl_url_set(parts.get(), CURLUPART_URL, Platform::ToUtf8(link).c_str(), CURLU_URLENCODE) != CURLUE_OK)
            return {};
    char* found = nullptr;
    if (curl_url_get(parts.get(), part, &found, 0) != CURLUE_OK)
        return {};
    const std::string text = found;
    curl_free(found);
    return text;
}

} // namespace

std::wstring JoinAddress(const std::wstring& base, const std::wstring& link) {
    return Platform::FromUtf8(PartOf({base, link}, CURLUPART_URL));
}

std::string HostOf(const std::wstring& url) {
    std::string host = PartOf({url}, CURLUPART_HOST);
    host.erase(host.find_last_not_of('.') + 1); // of a name that is complete
    for (char& unit : host)
        unit |= unit >= 'A' && unit <= 'Z' ? 0x20 : 0;
    return host;
}

} // namespace LumoLayer
