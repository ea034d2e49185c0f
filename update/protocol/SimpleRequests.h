#pragma once

#include "update/http/CurlHttpRequester.h"
#include "update/http/up_server_descr.h"
#include "update/packages/PackageCategory.h"

#include <vector>

// The requests that ask a server about itself or hand it statistics (README.md). Each is one try on the caller's
// thread, and gives its whole result or throws: Tesvil::exception for a bad answer, else what the transport throws.

namespace UpdateServerLib {

namespace V3 {

enum class PackageVariant { None, Unstable, All };

struct InfolistRequestDescription {
    PackagePlatform platform = PackagePlatform::Win32;
    PackageCategory category = PackageCategory::None;
    PackageVariant variant = PackageVariant::None;
    std::wstring package; ///< Empty for all.
};

} // namespace V3

struct ServerInfo {
    std::string tag;
    std::string name;
    std::string city;
    std::string organization;
    std::string phone;
    std::string person;
};

enum class StatKind { Usage, UpdateClient, Downloads };

// The full names of the packages on offer, in the server's order. A name that is not safe in a file's name is logged
// and left out; the others need not be well-formed. The first two ask in the older protocol.

std::vector<std::string> RequestInfolist(const AtlHttpClient::up_server_descr& server, HANDLE stopEvent);
std::vector<std::string> RequestInfolistCurl(const std::wstring& server, const ProxyParams& proxy,
                                             Curl::StopPredicate stop);
std::vector<std::string> GetInfoList(const AtlHttpClient::up_server_descr& server,
                                     const V3::InfolistRequestDescription& request, HANDLE stopEvent);

ServerInfo GetServerInfo(const AtlHttpClient::up_server_descr& server, HANDLE stopEvent);

/// Returns when the server has answered.
void Ping(const std::wstring& server, const ProxyParams& proxy, Curl::StopPredicate stop);

void SendStat(const AtlHttpClient::up_server_descr& server, std::string_view bytes, HANDLE stopEvent);
void UploadStat(const AtlHttpClient::up_server_descr& server, StatKind kind, const std::wstring& fileName,
                std::string_view bytes, HANDLE stopEvent);

/// The system's proxy is not looked up.
ProxyParams MakeProxyParams(const AtlHttpClient::up_proxy_descr& proxy);

} // namespace UpdateServerLib
