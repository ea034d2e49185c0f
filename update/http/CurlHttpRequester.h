#pragma once

#include "platform/Types.h"
#include "update/http/CurlErrors.h"

#include <functional>
#include <iosfwd>
#include <map>
#include <string>
#include <string_view>

namespace UpdateServerLib {

struct ProxyParams {
    std::wstring host; ///< Or address, as in up_proxy_descr. Empty for none, whatever the environment says.
    int port = 0;      ///< 0 for the library's default.
    std::wstring login;
    std::wstring password;
    bool use_auth = false;
    /// With use_auth: the logged-on user's own credentials in place of login and password.
    bool use_ntlm = false;
};

namespace Curl {

/// True once the transfer is to be given up. It is asked many times a second, on the transfer's thread.
using StopPredicate = std::function<bool()>;
/// Gets a piece of the body, or a header line with its line end. What it throws fails the transfer.
using DataHandler = std::function<void(std::string_view bytes)>;

/// The event may be null.
StopPredicate StopOnEvent(HANDLE event);

/// Both refer to their argument.
DataHandler SaveDataToStream(std::ostream& stream);
/// Names are kept as they are sent, and values with their line end. A name keeps its first value.
DataHandler HttpHeadersCollector(std::map<std::string, std::string>& headers);

/// The file that the system lacks for the requests below, all of which then fail. Empty when it has all.
std::string FindMissingLibrary();

} // namespace Curl
} // namespace UpdateServerLib

/// One request of a server check. It follows no redirect, and ends after 60 s of silence or trickling. It runs over
/// libcurl, and so also reaches "https" addresses; but through a proxy that wants NTLM it runs over our own engine.
/// Failures are those of CurlErrors.h: a stop comes first, then the status, then what broke the transfer.
class CurlHttpRequester {
public:
    using DataHandler = UpdateServerLib::Curl::DataHandler;
    using StopPredicate = UpdateServerLib::Curl::StopPredicate;

    /// What the two transports need to know.
    struct Request {
        std::wstring url;
        StopPredicate stop;
        UpdateServerLib::ProxyParams proxy;
        DWORD timeout = 0;
        DWORD longestSilence = 60'000;
        DataHandler onData = [](std::string_view) {};
        DataHandler onHeader = [](std::string_view) {};
        bool headOnly = false;
    };

    CurlHttpRequester(std::wstring url, StopPredicate stop) : m_request{std::move(url), std::move(stop)} {}

    void SetProxy(UpdateServerLib::ProxyParams proxy) { m_request.proxy = std::move(proxy); }
    /// Milliseconds for the whole transfer; 0 for no limit.
    void SetTimeout(DWORD timeout) { m_request.timeout = timeout; }
    void SetLongestSilence(DWORD milliseconds) { m_request.longestSilence = milliseconds; }
    void SetDataHandler(DataHandler handler) { m_request.onData = std::move(handler); }
    void SetHeaderHandler(DataHandler handler) { m_request.onHeader = std::move(handler); }

    void PerformGet() { Perform(false); }
    void PerformHead() { Perform(true); }

private:
    void Perform(bool headOnly);

    Request m_request;
};

/// Without a handler the body is dropped.
void CurlHttpGet(const std::wstring& url, const UpdateServerLib::ProxyParams& proxy,
                 CurlHttpRequester::StopPredicate stop, DWORD timeout, CurlHttpRequester::DataHandler onData = {});
void CurlHttpHead(const std::wstring& url, const UpdateServerLib::ProxyParams& proxy,
                  CurlHttpRequester::StopPredicate stop, CurlHttpRequester::DataHandler onHeader, DWORD timeout);
