#pragma once

#include "core/Exceptions.h"
#include "platform/Types.h"
#include "update/http/DataListeners.h"
#include "update/http/engine/HttpResponse.h"
#include "update/http/up_server_descr.h"

// Requests over our own HTTP engine. Each runs on the caller's thread, follows redirects, logs in at the proxy, and
// gives up after 60 s of silence or trickling, or at once when the stop event is set. Stop event and listener may be
// null. A path is appended to the server's address as it stands, and escaped up to its query. Failures are
// Tesvil::exception.

namespace AtlHttpClient {

/// Status 407: the proxy wants other credentials.
class auth_error_exception : public Tesvil::exception {
public:
    auth_error_exception() : exception("ошибка авторизации") {}
};

class not_found_exception : public Tesvil::exception {
public:
    explicit not_found_exception(const char* message = "Resource Not Found") : exception(message) {}
};

/// Nobody has answered, or the answer has broken off.
class no_answer_exception : public Tesvil::exception {
public:
    explicit no_answer_exception(const char* message) : exception(message) {}
};

/// Requests that answer with their body. No answer, and a status such as 404 or 500, is "Невозможно запросить URL", for
/// 404 as a not_found_exception; a status that is no error and yet not the one expected is "Ошибка при запросе".
class UpdHttpRequest {
public:
    static constexpr DWORD kLongestSilence = 60'000;

    UpdHttpRequest(up_server_descr server, HANDLE stopEvent) : m_server(std::move(server)), m_stopEvent(stopEvent) {}

    /// With an offset, only the bytes from there on are asked for.
    std::string Get(const std::wstring& path, IDataRecvListener* listener = nullptr,
                    std::uint32_t resumeOffset = 0) const;
    /// A text or any other bytes, as "text/plain". A redirect to another host is a failure.
    std::string Post(const std::wstring& path, std::string_view data) const;
    /// The same for data that have arrived once the status is 200, even if the answer breaks off behind it.
    void Deliver(const std::wstring& path, std::string_view data, DWORD longestSilence = kLongestSilence) const;
    /// The same with what has come of the answer's body.
    std::string DeliverForAnswer(const std::wstring& path, std::string_view data) const;

private:
    up_server_descr m_server;
    HANDLE m_stopEvent;
};

/// One finished request with "Connection: close". Only a missing answer is "Невозможно запросить URL": 404 is
/// not_found_exception, and any other unexpected status "Ошибка при запросе".
class ServerRequest {
public:
    static ServerRequest Get(const up_server_descr& server, const std::wstring& path, HANDLE stopEvent,
                             IDataRecvListener* listener = nullptr, std::uint32_t resumeOffset = 0);
    static ServerRequest Head(const up_server_descr& server, const std::wstring& path, HANDLE stopEvent,
                              DWORD longestSilence = UpdHttpRequest::kLongestSilence);

    const std::string& GetBody() const { return m_response.body; }
    std::optional<std::string> GetHeader(std::string_view name) const { return m_response.FindHeader(name); }
    /// Nothing unless the answer tells it, and is not sent in another encoding.
    std::optional<std::uint32_t> GetContentLength() const;

private:
    ServerRequest(UpdATLEx::HttpResponse response, bool acceptsRange);

    UpdATLEx::HttpResponse m_response;
};

} // namespace AtlHttpClient
