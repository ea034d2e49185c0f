#pragma once

#include "platform/sync/Sync.h"
#include "plugins/layers/http/ProxySettings.h"

#include <chrono>
#include <memory>
#include <string>

#include <curl/curl.h>

namespace LumoLayer {

/// One request for a web address. It follows redirects to other web addresses, and ends after 30 s of silence.
class HttpGet {
public:
    /// Begins at once, and goes the way that the settings name.
    HttpGet(const std::wstring& url, const TRegRecord& settings);
    /// Ends the request first.
    ~HttpGet();
    HttpGet(const HttpGet&) = delete;
    HttpGet& operator=(const HttpGet&) = delete;

    /// Handles the calling thread's messages until the request has ended. WM_QUIT ends it too.
    void Await();

    /// From a message handler inside Await, which then returns soon.
    void Abort();

    // After Await.
    /// 0 when there was no whole answer.
    int Status() const;
    /// Whether the network is to blame for that.
    bool HasLostConnection() const;
    std::string TakeBody() { return std::move(m_body); }

private:
    static std::size_t OnHeader(char* bytes, std::size_t size, std::size_t count, void* self);
    static std::size_t OnBody(char* bytes, std::size_t size, std::size_t count, void* self);

    void Set(CURLoption option, auto value) { curl_easy_setopt(m_easy.get(), option, value); }
    void SetProxy(const TRegRecord& settings, const std::string& url);
    void Hear();
    bool IsStopped() const;
    CURLcode Transfer();
    void AwaitNews();

    std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> m_multi;
    std::unique_ptr<CURL, void (*)(CURL*)> m_easy;
    const HANDLE m_stop = CreateEventW(nullptr, true, false, nullptr);
    HANDLE m_thread = nullptr;

    // Of the request's thread, until that has ended.
    DWORD m_heardAt = 0;
    std::chrono::steady_clock::time_point m_reallyHeardAt;
    CURLcode m_result = CURLE_FAILED_INIT;
    std::string m_body;
};

} // namespace LumoLayer
