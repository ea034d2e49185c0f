#include "core/text/Conversion.h"
#include "update/http/checks/Transfer.h"
#include "update/http/client/CUpdHttpClient.h"
#include "update/http/engine/HttpText.h"

namespace UpdateServerLib::Curl {
namespace {

using UpdATLEx::HttpResponse;

constexpr int kLibrarysProxyPort = 1080;

HttpResponse Fetch(const CurlHttpRequester::Request& request, HANDLE stopEvent) {
    const AtlHttpClient::up_proxy_descr proxy{.host = request.proxy.host,
                                              .port = request.proxy.port ? request.proxy.port : kLibrarysProxyPort,
                                              .use_auth = true,
                                              .use_ntlm = true};
    AtlHttpClient::CUpdHttpClient client({request.url, proxy}, stopEvent);
    client.PerformRequest(
        WideToAnsi(request.url),
        {.method = request.headOnly ? "HEAD" : "GET", .followRedirects = false, .timeout = request.longestSilence});
    return client.GetResponse();
}

/// Complete when the worker has ended by itself.
Ending Watch(HANDLE worker, const CurlHttpRequester::Request& request) {
    const DWORD start = GetTickCount();
    while (!request.stop()) {
        if (WaitForSingleObject(worker, kStopPollPeriod) != WAIT_TIMEOUT)
            return Ending::Complete;
        if (request.timeout != 0 && GetTickCount() - start >= request.timeout)
            return Ending::TimedOut;
    }
    return Ending::Interrupted;
}

Ending Deliver(const HttpResponse& response, const CurlHttpRequester::Request& request) try {
    if (response.result != UpdATLEx::ReadResult::Read)
        return Ending::Broken;

    const std::string lineEnd(UpdATLEx::kLineEnd);
    request.onHeader(response.statusLine + lineEnd);
    for (const auto& [name, value] : response.headers)
        request.onHeader(name + ": " + value + lineEnd);
    request.onData(response.body);
    return Ending::Complete;
} catch (const std::exception&) {
    return Ending::Broken;
}

} // namespace

/// The engine stops by an event, so it runs on a thread of its own while this one asks the predicate.
TransferResult TransferByOwnEngine(const CurlHttpRequester::Request& request) {
    const Tesvil::unique_handle stopEvent(CreateEventW(nullptr, TRUE, FALSE, nullptr));
    HttpResponse response;
    const Tesvil::unique_handle worker(CreateThread([&] { response = Fetch(request, stopEvent.get()); }));

    const Ending ending = Watch(worker.get(), request);
    SetEvent(stopEvent.get());
    WaitForSingleObject(worker.get(), INFINITE);
    return {ending == Ending::Complete ? Deliver(response, request) : ending, std::max(response.status, 0)};
}

} // namespace UpdateServerLib::Curl
