#include "plugins/layers/http/HttpGet.h"

#include "platform/system/CodePages.h"
#include "platform/windows/ThreadLoop.h"

using namespace std::chrono_literals;
using Platform::ToUtf8;

namespace LumoLayer {
namespace {

constexpr std::size_t kLongestBody = 256 << 20;
constexpr long kMostRedirects = 10;
constexpr DWORD kLongestSilence = 30'000;
constexpr DWORD kPauseBetweenLooks = 50;

/// A virtual clock stands still while a thread waits in the library. The server works in real time, so only after that
/// long is it taken for silent, and the clock may move on.
constexpr auto kSilenceBeforeClockMoves = 5s;

/// The library's state for the whole process. It is never cleaned up: other modules use it too.
void EnsureLibrary() {
    [[maybe_unused]] static const CURLcode result = curl_global_init(CURL_GLOBAL_ALL);
}

} // namespace

HttpGet::HttpGet(const std::wstring& url, const TRegRecord& settings)
    : m_multi((EnsureLibrary(), curl_multi_init()), curl_multi_cleanup), m_easy(curl_easy_init(), curl_easy_cleanup) {
    Set(CURLOPT_URL, ToUtf8(url).c_str());
    Set(CURLOPT_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, kMostRedirects);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_QUICK_EXIT, 1L); // an abort does not wait for the name server
    Set(CURLOPT_HEADERFUNCTION, OnHeader);
    Set(CURLOPT_HEADERDATA, this);
    Set(CURLOPT_WRITEFUNCTION, OnBody);
    Set(CURLOPT_WRITEDATA, this);
    Hear();
    m_thread = CreateThread([this, settings, address = ToUtf8(url)] {
        SetProxy(settings, address);
        curl_multi_add_handle(m_multi.get(), m_easy.get());
        m_result = Transfer();
    });
}

HttpGet::~HttpGet() {
    Abort();
    WaitForSingleObject(m_thread, INFINITE);
    CloseHandle(m_thread);
    CloseHandle(m_stop);
    curl_multi_remove_handle(m_multi.get(), m_easy.get());
}

/// The empty texts keep the library from asking the environment.
void HttpGet::SetProxy(const TRegRecord& settings, const std::string& url) {
    const TRegRecord proxy = FindProxy(settings, url);
    Set(CURLOPT_PROXY, ToUtf8(proxy.server).c_str());
    Set(CURLOPT_NOPROXY, "");
    Set(CURLOPT_PROXYPORT, long{proxy.port});
    if (proxy.server.empty() || proxy.user.empty())
        return;
    Set(CURLOPT_PROXYAUTH, CURLAUTH_BASIC | CURLAUTH_DIGEST);
    Set(CURLOPT_PROXYUSERNAME, ToUtf8(proxy.user).c_str());
    Set(CURLOPT_PROXYPASSWORD, ToUtf8(proxy.password).c_str());
}

void HttpGet::Await() {
    if (Platform::WaitInLoop({.objects = {m_thread}}))
        return;
    Abort();
    WaitForSingleObject(m_thread, INFINITE);
}

void HttpGet::Abort() {
    SetEvent(m_stop);
    curl_multi_wakeup(m_multi.get());
}

int HttpGet::Status() const {
    long status = 0;
    curl_easy_getinfo(m_easy.get(), CURLINFO_HTTP_CONNECTCODE, &status); // a proxy's, on the way to "https"
    if (m_result == CURLE_OK)
        curl_easy_getinfo(m_easy.get(), CURLINFO_RESPONSE_CODE, &status);
    return static_cast<int>(status);
}

bool HttpGet::HasLostConnection() const {
    switch (m_result) {
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_OPERATION_TIMEDOUT: return Status() == 0;
    default: return false;
    }
}

std::size_t HttpGet::OnHeader(char*, std::size_t size, std::size_t count, void* self) {
    static_cast<HttpGet*>(self)->Hear();
    return size * count;
}

std::size_t HttpGet::OnBody(char* bytes, std::size_t size, std::size_t count, void* self) {
    auto& get = *static_cast<HttpGet*>(self);
    get.Hear();
    if (size * count > kLongestBody - get.m_body.size())
        return CURL_WRITEFUNC_ERROR;
    get.m_body.append(bytes, size * count);
    return size * count;
}

void HttpGet::Hear() {
    m_heardAt = GetTickCount();
    m_reallyHeardAt = std::chrono::steady_clock::now();
}

bool HttpGet::IsStopped() const {
    return WaitForSingleObject(m_stop, 0) == WAIT_OBJECT_0;
}

CURLcode HttpGet::Transfer() {
    while (!IsStopped()) {
        int running = 0, left = 0;
        if (curl_multi_perform(m_multi.get(), &running) != CURLM_OK)
            return CURLE_FAILED_INIT;
        if (const CURLMsg* end = running == 0 ? curl_multi_info_read(m_multi.get(), &left) : nullptr)
            return end->data.result;
        if (GetTickCount() - m_heardAt >= kLongestSilence)
            return CURLE_OPERATION_TIMEDOUT;
        AwaitNews();
    }
    return CURLE_ABORTED_BY_CALLBACK;
}

void HttpGet::AwaitNews() {
    if (std::chrono::steady_clock::now() - m_reallyHeardAt < kSilenceBeforeClockMoves)
        curl_multi_poll(m_multi.get(), nullptr, 0, kPauseBetweenLooks, nullptr);
    else
        WaitForSingleObject(m_stop, kPauseBetweenLooks);
}

} // namespace LumoLayer
