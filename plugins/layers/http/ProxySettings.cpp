#include "plugins/layers/http/ProxySettings.h"

#include "platform/system/CodePages.h"
#include "platform/system/Registry.h"

#include <boost/algorithm/string.hpp>

#include <charconv>

namespace LumoLayer {
namespace {

constexpr const wchar_t* kInternetSettings = L"Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";
constexpr int kDefaultPort = 80;

/// The value's bytes; empty when there is no such value of that type.
std::string ReadValue(HKEY key, const wchar_t* name, DWORD wantedType) {
    DWORD type = 0, size = 0;
    if (RegQueryValueExW(key, name, nullptr, &type, nullptr, &size) != ERROR_SUCCESS || type != wantedType)
        return {};
    std::string bytes(size, 0);
    if (RegQueryValueExW(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(bytes.data()), &size) != ERROR_SUCCESS)
        return {};
    return bytes;
}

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
    const bool isEnabled = ReadValue(key, L"ProxyEnable", REG_DWORD) == std::string("\1\0\0\0", 4);
    const std::wstring list = Platform::FromUtf16Bytes(ReadValue(key, L"ProxyServer", REG_SZ));
    RegCloseKey(key);
    return isEnabled ? FindHttpServer(Platform::ToUtf8(list.c_str())) : "";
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
