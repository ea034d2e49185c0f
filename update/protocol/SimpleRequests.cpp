#include "update/protocol/SimpleRequests.h"

#include "update/http/Requests.h"
#include "update/protocol/answers/LineAnswers.h"
#include "update/protocol/answers/XmlAnswers.h"

namespace UpdateServerLib {

using namespace AtlHttpClient;

namespace {

constexpr DWORD kNoTimeLimit = 0;
/// Nobody waits for statistics, and a later run sends them as well.
constexpr DWORD kPatienceForStatistics = 20'000;

const wchar_t* VariantName(V3::PackageVariant variant) {
    switch (variant) {
    case V3::PackageVariant::Unstable: return L"unstable";
    case V3::PackageVariant::All: return L"all";
    default: throw Tesvil::exception("Недопустимый тип пакета в вызове UpdateServerLib::GetInfoList");
    }
}

std::wstring InfolistPath(const V3::InfolistRequestDescription& request) {
    std::wstring path = L"/infolist?platform=" + PlatformName(request.platform);
    if (request.category != V3::PackageCategory::None)
        path.append(L"&category=").append(CategoryName(request.category));
    if (!request.package.empty())
        path.append(L"&package=").append(request.package);
    if (request.variant != V3::PackageVariant::None)
        path.append(L"&variant=").append(VariantName(request.variant));
    return path;
}

std::wstring UploadPath(StatKind kind) {
    switch (kind) {
    case StatKind::Usage: return L"/upload/ustat";
    case StatKind::UpdateClient: return L"/upload/ucstat";
    case StatKind::Downloads: return L"/upload/sdlstat";
    }
    throw Tesvil::exception("Недопустимый тип статистики в вызове UpdateServerLib::UploadStat");
}

} // namespace

std::vector<std::string> RequestInfolist(const up_server_descr& server, HANDLE stopEvent) {
    return ParseInfolistAnswer(UpdHttpRequest(server, stopEvent).Get(L"/infolist"));
}

std::vector<std::string> RequestInfolistCurl(const std::wstring& server, const ProxyParams& proxy,
                                             Curl::StopPredicate stop) {
    std::ostringstream answer;
    CurlHttpGet(server + L"/infolist", proxy, std::move(stop), kNoTimeLimit, Curl::SaveDataToStream(answer));
    return ParseInfolistAnswer(answer.view());
}

std::vector<std::string> GetInfoList(const up_server_descr& server, const V3::InfolistRequestDescription& request,
                                     HANDLE stopEvent) {
    const ServerRequest answer = ServerRequest::Get(server, InfolistPath(request), stopEvent);
    if (answer.GetBody().empty())
        throw Tesvil::exception("Пустой ответ на запрос /infolist");
    return ParsePackagesXml(answer.GetBody().c_str());
}

ServerInfo GetServerInfo(const up_server_descr& server, HANDLE stopEvent) {
    return ParseServerInfo(UpdHttpRequest(server, stopEvent).Get(L"/serverinfo"));
}

void Ping(const std::wstring& server, const ProxyParams& proxy, Curl::StopPredicate stop) {
    CurlHttpGet(server + L"/ping", proxy, std::move(stop), kNoTimeLimit);
}

void SendStat(const up_server_descr& server, std::string_view bytes, HANDLE stopEvent) {
    UpdHttpRequest(server, stopEvent).Deliver(L"/stat", bytes, kPatienceForStatistics);
}

void UploadStat(const up_server_descr& server, StatKind kind, const std::wstring& fileName, std::string_view bytes,
                HANDLE stopEvent) {
    UpdHttpRequest(server, stopEvent).Deliver(UploadPath(kind) + L'?' + fileName, bytes, kPatienceForStatistics);
}

ProxyParams MakeProxyParams(const up_proxy_descr& proxy) {
    const bool hasSystemLogin = proxy.use_system_proxy && !proxy.login.empty();
    return {proxy.host, proxy.port, proxy.login, proxy.password, proxy.use_auth || hasSystemLogin, proxy.use_ntlm};
}

} // namespace UpdateServerLib
