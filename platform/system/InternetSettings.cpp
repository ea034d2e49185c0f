#include "platform/system/InternetSettings.h"

#include "platform/system/CodePages.h"
#include "platform/system/Registry.h"

#include <algorithm>
#include <sstream>

namespace Platform {
namespace {

const KeyPath kKey{L"Software", L"Microsoft", L"Windows", L"CurrentVersion", L"Internet Settings"};

std::string Variable(const std::string& name) {
    const char* value = std::getenv(name.c_str());
    return value ? value : "";
}

void AppendEntry(std::string& list, const std::string& entry) {
    list += (list.empty() ? "" : ";") + entry;
}

/// "HOST:PORT" of "http://LOGIN:PASSWORD@HOST:PORT/". Empty for a proxy that speaks another protocol.
std::string ServerOf(std::string url) {
    constexpr std::string_view kScheme = "http://";
    if (url.starts_with(kScheme))
        url.erase(0, kScheme.size());
    if (url.find("://") != url.npos)
        return {};

    if (const std::size_t at = url.rfind('@'); at != url.npos)
        url.erase(0, at + 1);
    return url.substr(0, url.find('/'));
}

std::string Servers() {
    std::string servers;
    for (const std::string scheme : {"http", "https"})
        if (const std::string server = ServerOf(Variable(scheme + "_proxy")); !server.empty())
            AppendEntry(servers, scheme + '=' + server);
    return servers;
}

std::string Exceptions() {
    std::string list = Variable("no_proxy");
    std::ranges::replace(list, ',', ' ');

    std::string patterns;
    std::istringstream entries(list);
    for (std::string entry; entries >> entry;) {
        std::ranges::transform(entry, entry.begin(), [](unsigned char letter) { return std::tolower(letter); });
        if (entry.starts_with("*.") || entry.starts_with('.'))
            entry.erase(0, entry.find('.') + 1);
        AppendEntry(patterns, entry + ";*." + entry);
    }
    return patterns;
}

RegistryValue TextValue(const wchar_t* name, const std::string& text) {
    return {name, REG_SZ, ToUtf16Bytes(FromUtf8(text) + L'\0')};
}

} // namespace

std::optional<std::vector<RegistryValue>> InternetSettingsKey(const KeyPath& key) {
    if (!std::ranges::equal(key, kKey, {}, FoldedName, FoldedName))
        return std::nullopt;

    const std::string servers = Servers();
    return std::vector<RegistryValue>{{L"ProxyEnable", REG_DWORD, {!servers.empty(), 0, 0, 0}},
                                      TextValue(L"ProxyServer", servers),
                                      TextValue(L"ProxyOverride", Exceptions())};
}

} // namespace Platform
