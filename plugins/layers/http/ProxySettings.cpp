#include "plugins/layers/http/ProxySettings.h"

#include "platform/system/CodePages.h"
#include "plugins/layers/http/RegistryValues.h"

#include <boost/algorithm/string.hpp>

#include <charconv>

namespace LumoLayer {
namespace {

constexpr const wchar_t* kInternetSettings = L"Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
constexpr int kDefaultPort = 80;

/// The list's entries are "SCHEME=HOST:PORT", or "HOST:PORT" for all schemes.
std::string FindHttpServer(const std::string& list) {
    std::vector<std::string> entries;
    boost::split(entries, list, boost::is_any_of("; "));
    std::string forAll;
    for (const std::string& entry : entries) {
        if (entry.starts_with("http="))
            return entry.substr(entry.find('=') + 1);
        if (entry.find('=') == entry.npos && forAll.empty())
            forAll = entry;
    }
    return forAll;
}

/// The proxy's text, or an empty one when there is none.
std::string ReadServer() {
    HKEY key = nullptr;
    if (RegOpenKeyExW(HKEY_CURRENT_USER, kInternetSettings, 0, KEY_READ, &key) != ERROR_SUCCESS)
        return {};
    const bool isEnabled = ReadNumber(key, L"ProxyEnable") == 1;
    const std::wstring list = ReadText(key, L"ProxyServer").value_or(L"");
    RegCloseKey(key);
    return isEnabled ? FindHttpServer(Platform::ToUtf8(list)) : "";
}

} // namespace

void ReadSystemProxy(TRegRecord& settings) {
    const std::string server = ReadServer();
    // The colons inside an IPv6 address are followed by its bracket.
    const std::size_t colon = server.find(':', server.find(']') + 1);
    settings.server = Platform::FromUtf8(server.substr(0, colon));
    settings.port = kDefaultPort;
    if (colon == server.npos)
        return;

    const char* const end = server.data() + server.size();
    int port = 0;
    const auto [stop, error] = std::from_chars(server.data() + colon + 1, end, port);
    if (error == std::errc() && stop == end)
        settings.port = port;
}

} // namespace LumoLayer
