#include "core/text/Conversion.h"
#include "platform/net/CurlProxyErrors.h"
#include "platform/programs/LateLibrary.h"
#include "platform/sync/Clock.h"
#include "update/http/checks/Transfer.h"
#include "update/http/engine/AsciiAddress.h"
#include "update/http/engine/HttpResponse.h"
#include "update/http/engine/Pace.h"

#include <curl/curl.h>

namespace UpdateServerLib::Curl {
namespace {

struct CurlLibrary {
    const Platform::LateLibrary library{"libcurl.so.4"};
    decltype(&curl_easy_init) easyInit = library["curl_easy_init"];
    decltype(&curl_easy_cleanup) easyCleanup = library["curl_easy_cleanup"];
    decltype(&curl_easy_setopt) setOption = library["curl_easy_setopt"];
    decltype(&curl_easy_getinfo) getInfo = library["curl_easy_getinfo"];
    decltype(&curl_multi_init) multiInit = library["curl_multi_init"];
    decltype(&curl_multi_cleanup) multiCleanup = library["curl_multi_cleanup"];
    decltype(&curl_multi_add_handle) addHandle = library["curl_multi_add_handle"];
    decltype(&curl_multi_remove_handle) removeHandle = library["curl_multi_remove_handle"];
    decltype(&curl_multi_perform) perform = library["curl_multi_perform"];
    decltype(&curl_multi_poll) poll = library["curl_multi_poll"];
    decltype(&curl_multi_info_read) readInfo = library["curl_multi_info_read"];

    /// Its state for the whole process is never cleaned up: a worker may be in a transfer at the exit.
    CurlLibrary() {
        decltype(&curl_global_init) init = library["curl_global_init"];
        init(CURL_GLOBAL_ALL);
    }
};

const CurlLibrary& Library() {
    static const CurlLibrary& library = *new CurlLibrary;
    return library;
}

/// Hands what the library receives to a handler, up to a limit.
struct CallbackGuard {
    static std::size_t OnBytes(char* bytes, std::size_t size, std::size_t count, void* self) try {
        auto& guard = *static_cast<CallbackGuard*>(self);
        if (size * count > guard.room)
            return CURL_WRITEFUNC_ERROR;
        // A peer that trickles counts as silent. The first byte tells of it too, since the limits are multiples.
        const std::size_t room = guard.room - size * count;
        if (room / UpdATLEx::Pace::kPiece != guard.room / UpdATLEx::Pace::kPiece)
            guard.lastHeard = GetTickCount();
        guard.room = room;
        guard.handler({bytes, size * count});
        return size * count;
    } catch (const std::exception&) {
        return CURL_WRITEFUNC_ERROR;
    }

    const DataHandler& handler;
    std::size_t room;
    DWORD& lastHeard;
};

/// Runs in a multi handle, since only there can a transfer be left at any moment.
class Transfer {
public:
    explicit Transfer(const CurlHttpRequester::Request& request) : m_request(request) {
        Set(CURLOPT_URL, UpdATLEx::AsciiAddress(WideToAnsi(request.url)).c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        Set(CURLOPT_NOBODY, long{request.headOnly});
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L); // a stop does not wait for the name server
        Set(CURLOPT_WRITEFUNCTION, CallbackGuard::OnBytes);
        Set(CURLOPT_WRITEDATA, &m_body);
        Set(CURLOPT_HEADERFUNCTION, CallbackGuard::OnBytes);
        Set(CURLOPT_HEADERDATA, &m_head);
        SetProxy(request.proxy);
        Library().addHandle(m_multi.get(), m_easy.get());
    }

    ~Transfer() { Library().removeHandle(m_multi.get(), m_easy.get()); }

    TransferResult Run() {
        const Ending ending = RunToEnd();
        constexpr int kLoginRefused = UpdATLEx::HttpStatus::kProxyAuthenticationRequired;
        const bool isRefused = Platform::IsSocksLoginRefused(GetNumber(CURLINFO_PROXY_ERROR)) ||
                               GetNumber(CURLINFO_HTTP_CONNECTCODE) == kLoginRefused; // on the way to "https"
        return {ending, isRefused ? kLoginRefused : static_cast<int>(GetNumber(CURLINFO_RESPONSE_CODE))};
    }

private:
    long GetNumber(CURLINFO name) {
        long number = 0;
        Library().getInfo(m_easy.get(), name, &number);
        return number;
    }

    void Set(CURLoption option, auto value) { Library().setOption(m_easy.get(), option, value); }

    /// The empty texts keep the library from asking the environment.
    void SetProxy(const ProxyParams& proxy) {
        Set(CURLOPT_PROXY, UpdATLEx::AsciiAddress(WideToAnsi(proxy.host)).c_str());
        Set(CURLOPT_NOPROXY, "");
        Set(CURLOPT_PROXYPORT, long{proxy.port});
        if (proxy.host.empty() || !proxy.use_auth)
            return;

        Set(CURLOPT_PROXYAUTH, CURLAUTH_BASIC | CURLAUTH_DIGEST);
        Set(CURLOPT_PROXYUSERNAME, WideToAnsi(proxy.login).c_str());
        Set(CURLOPT_PROXYPASSWORD, WideToAnsi(proxy.password).c_str());
    }

    Ending RunToEnd() {
        while (!m_request.stop()) {
            int running = 0;
            if (Library().perform(m_multi.get(), &running) != CURLM_OK)
                return Ending::Broken;
            if (running == 0)
                return EndingOfFinished();
            if (HasTakenTooLong())
                return Ending::TimedOut;
            Library().poll(m_multi.get(), nullptr, 0, kStopPollPeriod, nullptr);
        }
        return Ending::Interrupted;
    }

    /// By our clock, which a test may hold.
    bool HasTakenTooLong() const {
        const DWORD now = GetTickCount();
        return now - m_lastHeard >= m_request.longestSilence ||
               (m_request.timeout != 0 && now - m_start >= m_request.timeout);
    }

    Ending EndingOfFinished() {
        int left = 0;
        const CURLMsg* message = Library().readInfo(m_multi.get(), &left);
        const CURLcode result = message ? message->data.result : CURLE_FAILED_INIT;
        return result == CURLE_OK                   ? Ending::Complete
               : result == CURLE_OPERATION_TIMEDOUT ? Ending::TimedOut
                                                    : Ending::Broken;
    }

    const CurlHttpRequester::Request& m_request;
    const DWORD m_start = GetTickCount();
    DWORD m_lastHeard = m_start;
    CallbackGuard m_head{m_request.onHeader, UpdATLEx::kLongestHead, m_lastHeard};
    CallbackGuard m_body{m_request.onData, UpdATLEx::kLongestKeptBody, m_lastHeard};
    std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> m_multi{Library().multiInit(), Library().multiCleanup};
    std::unique_ptr<CURL, void (*)(CURL*)> m_easy{Library().easyInit(), Library().easyCleanup};
};

} // namespace

std::string FindMissingLibrary() try {
    Library();
    return {};
} catch (const std::runtime_error& error) {
    const std::string reason = error.what(); // as "libcurl.so.4: cannot open shared object file"
    return reason.substr(0, reason.find(':'));
}

TransferResult TransferByLibrary(const CurlHttpRequester::Request& request) {
    return Transfer(request).Run();
}

} // namespace UpdateServerLib::Curl
