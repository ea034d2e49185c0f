#include "update/http/Requests.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "update/http/client/CUpdHttpClient.h"
#include "update/http/engine/HttpText.h"

namespace AtlHttpClient {

using namespace UpdATLEx;

namespace {

constexpr const char* kNoAnswer = "Невозможно запросить URL";
constexpr const char* kWrongAnswer = "Ошибка при запросе";

struct Outcome {
    bool succeeded;
    HttpResponse response;
};

Outcome Perform(const up_server_descr& server, const std::wstring& path, HANDLE stopEvent, RequestSettings settings,
                DWORD longestSilence = UpdHttpRequest::kLongestSilence) {
    settings.timeout = longestSilence;
    CUpdHttpClient client(server, stopEvent);
    const bool succeeded = client.PerformRequest(WideToAnsi(server.url + path), settings);
    return {succeeded, client.GetResponse()};
}

/// Where the body begins. A range that does not say is taken for the one asked for.
std::uint32_t OffsetOfBody(const HttpResponse& head, std::uint32_t asked) {
    constexpr std::string_view kUnit = "bytes ";
    if (head.status != HttpStatus::kPartialContent)
        return 0;

    const std::string range = head.FindHeader("Content-Range").value_or("");
    if (range.starts_with(kUnit) && ParseNumber(range.substr(kUnit.size(), range.find('-') - kUnit.size())) != asked)
        throw Tesvil::exception("the server sends another range");
    return asked;
}

bool TellListener(IDataRecvListener& listener, const HttpResponse& head, std::string_view bytes,
                  std::uint32_t resumeOffset) try {
    auto* taker = dynamic_cast<IDataRecvListenerInternal*>(&listener);
    if (taker && bytes.empty())
        taker->OnStart(OffsetOfBody(head, resumeOffset));
    else if (taker)
        taker->WriteBody(bytes);
    return bytes.empty() || listener.OnData(static_cast<std::uint32_t>(bytes.size()));
} catch (const Tesvil::disk_full_exception&) {
    throw;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"AtlHttpClient") << error.what();
    return false;
}

RequestSettings SettingsOfGet(IDataRecvListener* listener, std::uint32_t resumeOffset) {
    RequestSettings settings;
    if (resumeOffset != 0)
        settings.extraHeaders = "Range: bytes=" + std::to_string(resumeOffset) + "-\r\n";
    if (listener) {
        settings.onBody = [=](const HttpResponse& head, std::string_view bytes) {
            return TellListener(*listener, head, bytes, resumeOffset);
        };
        settings.keepBody = !dynamic_cast<IDataRecvListenerInternal*>(listener);
    }
    return settings;
}

RequestSettings SettingsOfPost(std::string_view data) {
    return {.method = "POST", .contentType = "text/plain", .data = data};
}

RequestSettings SettingsOfDelivery(std::string_view data) {
    RequestSettings settings = SettingsOfPost(data);
    settings.needsOnlyStatus = true;
    return settings;
}

void TellEnd(IDataRecvListener* listener) {
    if (listener)
        listener->OnData(0);
}

bool IsExpected(const HttpResponse& response, bool acceptsRange) {
    return acceptsRange ? response.HasContent() : response.status == HttpStatus::kOk;
}

std::string BodyOf(Outcome outcome, bool acceptsRange) {
    if (outcome.response.status == HttpStatus::kProxyAuthenticationRequired)
        throw auth_error_exception();
    if (outcome.response.status == HttpStatus::kNotFound)
        throw not_found_exception(kNoAnswer);
    if (outcome.response.result != ReadResult::Read)
        throw no_answer_exception(kNoAnswer);
    if (!outcome.succeeded)
        throw Tesvil::exception(kNoAnswer);
    if (!IsExpected(outcome.response, acceptsRange))
        throw Tesvil::exception(kWrongAnswer);
    return std::move(outcome.response.body);
}

} // namespace

std::string UpdHttpRequest::Get(const std::wstring& path, IDataRecvListener* listener,
                                std::uint32_t resumeOffset) const {
    std::string body = BodyOf(Perform(m_server, path, m_stopEvent, SettingsOfGet(listener, resumeOffset)), true);
    TellEnd(listener);
    return body;
}

std::string UpdHttpRequest::Post(const std::wstring& path, std::string_view data) const {
    return BodyOf(Perform(m_server, path, m_stopEvent, SettingsOfPost(data)), false);
}

void UpdHttpRequest::Deliver(const std::wstring& path, std::string_view data, DWORD longestSilence) const {
    RequestSettings settings = SettingsOfDelivery(data);
    settings.onBody = [](auto&, auto) { return false; };
    BodyOf(Perform(m_server, path, m_stopEvent, std::move(settings), longestSilence), false);
}

std::string UpdHttpRequest::DeliverForAnswer(const std::wstring& path, std::string_view data) const {
    return BodyOf(Perform(m_server, path, m_stopEvent, SettingsOfDelivery(data)), false);
}

ServerRequest::ServerRequest(HttpResponse response, bool acceptsRange) : m_response(std::move(response)) {
    if (m_response.result != ReadResult::Read)
        throw no_answer_exception(kNoAnswer);
    if (m_response.status == HttpStatus::kProxyAuthenticationRequired)
        throw auth_error_exception();
    if (m_response.status == HttpStatus::kNotFound)
        throw not_found_exception();
    if (!IsExpected(m_response, acceptsRange))
        throw Tesvil::exception(kWrongAnswer);
}

ServerRequest ServerRequest::Get(const up_server_descr& server, const std::wstring& path, HANDLE stopEvent,
                                 IDataRecvListener* listener, std::uint32_t resumeOffset) {
    RequestSettings settings = SettingsOfGet(listener, resumeOffset);
    settings.closeConnection = true;
    ServerRequest request(Perform(server, path, stopEvent, std::move(settings)).response, resumeOffset != 0);
    TellEnd(listener);
    return request;
}

ServerRequest ServerRequest::Head(const up_server_descr& server, const std::wstring& path, HANDLE stopEvent,
                                  DWORD longestSilence) {
    const RequestSettings settings{.method = "HEAD", .closeConnection = true};
    return {Perform(server, path, stopEvent, settings, longestSilence).response, false};
}

std::optional<std::uint32_t> ServerRequest::GetContentLength() const {
    if (GetHeader("Transfer-Encoding").value_or("identity") != "identity")
        return std::nullopt;
    return ParseNumber(GetHeader("Content-Length").value_or(""));
}

} // namespace AtlHttpClient
