#include "update/http/CurlHttpRequester.h"

#include "platform/sync/Sync.h"
#include "update/http/checks/Transfer.h"
#include "update/http/engine/HttpResponse.h"

#include <ostream>

namespace UpdateServerLib::Curl {

void ThrowForHttpStatus(int status) {
    using namespace UpdATLEx::HttpStatus;
    switch (status) {
    case kOk:
    case kPartialContent: return;
    case kUseProxy:
    case kUnauthorized:
    case kProxyAuthenticationRequired: throw Error::Authentication();
    case kNotFound: throw Error::NotFound();
    case kServiceUnavailable: throw Error::Unavailiable();
    default: throw Error::HttpFailed(status);
    }
}

StopPredicate StopOnEvent(HANDLE event) {
    return [event] { return event && WaitForSingleObject(event, 0) == WAIT_OBJECT_0; };
}

DataHandler SaveDataToStream(std::ostream& stream) {
    return [&stream](std::string_view bytes) { stream << bytes; };
}

DataHandler HttpHeadersCollector(std::map<std::string, std::string>& headers) {
    return [&headers](std::string_view line) {
        constexpr std::string_view kSeparator = ": ";
        const std::size_t end = line.find(kSeparator);
        headers.emplace(line.substr(0, end), end == line.npos ? "" : line.substr(end + kSeparator.size()));
    };
}

} // namespace UpdateServerLib::Curl

void CurlHttpRequester::Perform(bool headOnly) {
    using namespace UpdateServerLib::Curl;
    m_request.headOnly = headOnly;
    const UpdateServerLib::ProxyParams& proxy = m_request.proxy;
    const bool needsNtlm = !proxy.host.empty() && proxy.use_auth && proxy.use_ntlm;
    const TransferResult result = needsNtlm ? TransferByOwnEngine(m_request) : TransferByLibrary(m_request);

    if (result.ending == Ending::Interrupted)
        throw Error::Interruption();
    ThrowForHttpStatus(result.status);
    if (result.ending == Ending::TimedOut)
        throw Error::Timedout();
    if (result.ending == Ending::Broken)
        throw Error::Connection();
}

void CurlHttpGet(const std::wstring& url, const UpdateServerLib::ProxyParams& proxy,
                 CurlHttpRequester::StopPredicate stop, DWORD timeout, CurlHttpRequester::DataHandler onData) {
    CurlHttpRequester requester(url, std::move(stop));
    requester.SetProxy(proxy);
    requester.SetTimeout(timeout);
    if (onData)
        requester.SetDataHandler(std::move(onData));
    requester.PerformGet();
}

void CurlHttpHead(const std::wstring& url, const UpdateServerLib::ProxyParams& proxy,
                  CurlHttpRequester::StopPredicate stop, CurlHttpRequester::DataHandler onHeader, DWORD timeout) {
    CurlHttpRequester requester(url, std::move(stop));
    requester.SetProxy(proxy);
    requester.SetTimeout(timeout);
    requester.SetHeaderHandler(std::move(onHeader));
    requester.PerformHead();
}
