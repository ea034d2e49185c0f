#pragma once

#include "platform/sync/Sync.h"
#include "plugins/layers/http/ProxySettings.h"

#include <chrono>
#include <memory>
#include <string>

#include <curl/curl.h>

namespace LumoLayer {

/// One request for a web address. It follows redirects to other web addresses, and ends after 30 s of silence.
///
/// Layers come from strangers, who must not reach what only this machine can: of the hosts in private networks, this
/// machine among them, only the trusted one is asked.
class HttpGet {
public:
    /// Begins at once, and goes the way that the settings name. Of one that `isAside` the
    /// user doesn't know. Without a trusted host it ends after 10 minutes, however much still comes.
    HttpGet(const std::wstring& url, std::string trustedHost, const TRegRecord& settings, bool isAside);
    /// Ends the request first.
    ~HttpGet();
    HttpGet(const HttpGet&) = delete;
    HttpGet& operator=(const HttpGet&) = delete;

    /// Handles the calling thread's messages until the request has ended. WM_QUIT ends it too. Nothing else that waits
    /// holds up the end of one that is aside.
    void Await();

    /// From a message handler inside Await, which then returns soon.
    void Abort();

    /// The status of a proxy that refuses the login, whichever way it speaks.
    static constexpr int kProxyAuthenticationRequired = 407;

    // After Await.
    /// 0 when there was no whole answer.
    int Status() const;
    /// Whether the network is to blame for that.
    bool HasLostConnection() const;
    /// Whether the answer is that of the trusted host, which may lie in a private network.
    bool IsFromPrivateHost() const { return m_isTrusted && m_isPrivate; }
    std::string TakeBody() { return std::move(m_body); }

private:
    static std::size_t OnHeader(char* bytes, std::size_t size, std::size_t count, void* self);
    static std::size_t OnBody(char* bytes, std::size_t size, std::size_t count, void* self);
    static curl_socket_t OnConnect(void* self, curlsocktype purpose, curl_sockaddr* peer);

    void Set(CURLoption option, auto value) { curl_easy_setopt(m_easy.get(), option, value); }
    void Hear();
    void NoteChallenge(std::string_view header);
    bool IsStopped() const;
    bool HasTakenTooLong() const;
    CURLcode Follow(std::string url);
    void GoTo(const std::string& url);
    void SetProxy(const TRegRecord& proxy);
    bool MayAskProxy() const;
    CURLcode Transfer();
    void AwaitNews();

    std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> m_multi;
    std::unique_ptr<CURL, void (*)(CURL*)> m_easy;
    const std::string m_trustedHost;
    const TRegRecord m_settings;
    const bool m_isAside;
    const DWORD m_start = GetTickCount();
    const HANDLE m_stop = CreateEventW(nullptr, true, false, nullptr);
    HANDLE m_thread = nullptr;

    // Of the request's thread, until that has ended.
    DWORD m_heardAt = 0;
    std::chrono::steady_clock::time_point m_reallyHeardAt;
    CURLcode m_result = CURLE_FAILED_INIT;
    std::string m_host;
    bool m_hasProxy = false;
    bool m_isTrusted = false;
    /// As far as is known: a proxy doesn't tell.
    bool m_isPrivate = false;
    bool m_isRefused = false;
    std::string m_challenge; ///< The proxy's
    bool m_isLoginRefused = false;
    std::string m_body;
};

} // namespace LumoLayer
