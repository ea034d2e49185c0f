#include "app/connection/SystemProxy.h"

#include "app/connection/ConnectionOptions.h"
#include "app/connection/ServerAddress.h"
#include "app/connection/system/ProxyExceptions.h"
#include "core/log/Log.h"
#include "core/registry/RegistryRead.h"
#include "core/text/Conversion.h"
#include "platform/system/HostNames.h"

#include <boost/algorithm/string.hpp>

namespace {

constexpr const wchar_t* kInternetSettings = L"Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings";

/// The exception for all hosts without a domain.
constexpr const wchar_t* kLocalHosts = L"<local>";

std::vector<std::wstring> SplitList(const std::wstring& list) {
    std::vector<std::wstring> entries;
    boost::split(entries, list, boost::is_any_of(L"; "));
    std::erase(entries, L"");
    return entries;
}

/// In small letters, and an IPv6 address without its brackets.
std::string HostOf(std::wstring_view url) {
    if (const std::size_t slashes = url.find(L"://"); slashes != url.npos)
        url.remove_prefix(slashes + 3);
    url = url.substr(0, url.find_first_of(L"/?#"));
    if (const std::size_t at = url.rfind(L'@'); at != url.npos)
        url.remove_prefix(at + 1);

    const std::string host = WideToAnsi(ServerAddress::Parse(url).host);
    return boost::to_lower_copy(boost::trim_copy_if(host, boost::is_any_of("[]")), std::locale::classic());
}

bool IsException(const std::string& host, std::vector<std::wstring> exceptions) {
    if (std::erase(exceptions, kLocalHosts) && host.find_first_of(".:") == host.npos)
        return true;
    if (exceptions.empty())
        return false;

    const auto isListed = [&](const std::string& name) {
        return std::ranges::any_of(exceptions, [&](const std::wstring& entry) {
            return CheckUrlMatchIEProxyExceptions(WideToAnsi(entry), name);
        });
    };
    if (isListed(host))
        return true;
    const auto otherName = Platform::ReverseLookUp(host);
    return otherName && isListed(*otherName);
}

/// The list's entries are "SCHEME=HOST:PORT", or "HOST:PORT" for all schemes.
std::wstring ServerFor(const std::wstring& scheme, const std::wstring& servers) {
    std::wstring forAll;
    for (const std::wstring& entry : SplitList(servers)) {
        if (boost::istarts_with(entry, scheme + L'=', std::locale::classic()))
            return entry.substr(scheme.size() + 1);
        if (entry.find(L'=') == entry.npos)
            forAll = entry;
    }
    return forAll;
}

} // namespace

SystemProxy GetSystemProxyForScheme(const std::wstring& serverUrl, const std::wstring& scheme) try {
    const VeskCommon::RegistryRead key(HKEY_CURRENT_USER, kInternetSettings);
    if (!key.GetDword(L"ProxyEnable", 0) ||
        IsException(HostOf(serverUrl), SplitList(key.GetString(L"ProxyOverride", {}))))
        return {.kind = SystemProxy::kDirect};

    const ServerAddress server = ServerAddress::Parse(ServerFor(scheme, key.GetString(L"ProxyServer", {})));
    if (server.host.empty())
        return {.kind = SystemProxy::kFailure};
    return {SystemProxy::kProxy, server.host,
            server.port.value_or(VeskUtil::ConnectionOptions::ProxySettings::kDefaultPort)};
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"ConnectionOptions") << "Can't read the system's proxy: " << error.what();
    return {.kind = SystemProxy::kFailure};
}
