#include "update/http/engine/CUpdAtlExHttpClientT.h"

#include "update/http/engine/AsciiAddress.h"
#include "update/http/engine/AuthObjects.h"
#include "update/http/engine/Challenges.h"
#include "update/http/engine/HttpText.h"

namespace UpdATLEx {
namespace {

constexpr int kMostRedirects = 20;

std::string Line(std::string name, std::string_view value) {
    return name.append(": ").append(value).append(kLineEnd);
}

bool IsRedirect(int status) {
    return status >= HttpStatus::kMovedPermanently && status <= HttpStatus::kSeeOther;
}

bool IsFinalAndGood(int status) {
    using namespace HttpStatus;
    return (status >= kOk && status <= kPartialContent) || status == kNotModified || status == kUseProxy;
}

} // namespace

CUpdAtlExHttpClientT::CUpdAtlExHttpClientT() = default;
CUpdAtlExHttpClientT::~CUpdAtlExHttpClientT() = default;

void CUpdAtlExHttpClientT::SetProxy(Platform::ProxyServer proxy) {
    m_proxy = std::move(proxy);
    m_proxy.host = RequestUrl{.host = AsciiAddress(m_proxy.host)}.BareHost();
}

void CUpdAtlExHttpClientT::AddAuthObject(std::string scheme, std::unique_ptr<CUpdAtlExBaseAuthObject> object) {
    m_schemes.push_back({std::move(scheme), std::move(object)});
}

bool CUpdAtlExHttpClientT::PerformRequest(std::string_view url, const RequestSettings& settings) {
    m_response = {};
    const std::optional<RequestUrl> target = RequestUrl::ParseUnescaped(url);
    if (!target)
        return false;

    if (target->HostAndPort() != m_url.HostAndPort())
        Close();
    m_url = *target;
    m_wasSentByPublicServer = false;
    m_settings = settings;
    SetTimeout(settings.timeout);

    const bool succeeded = Exchange({}, false) && HandleStatus();
    if (!succeeded)
        Close();
    m_settings = {};
    return succeeded;
}

bool CUpdAtlExHttpClientT::Retry(const std::string& authorization, bool keepConnection) {
    return Exchange(Line("Proxy-Authorization", authorization), keepConnection);
}

// One request and its answer

/// A proxy may ask for credentials and hang up with our data unread. The reset that follows breaks the sending, or the
/// answer's body; the head of a 407 is all that is needed.
bool CUpdAtlExHttpClientT::Exchange(const std::string& authorizationLine, bool keepConnection) {
    m_response = {};
    if (!OpenConnection())
        return false;

    const bool wasSent = Write(BuildRequest(authorizationLine, keepConnection)) && Write(m_settings.data);
    m_response =
        wasSent ? ReadAnswer({m_settings.method != "HEAD", m_settings.onBody, m_settings.keepBody}) : ReadEarlyAnswer();
    if (m_settings.needsOnlyStatus && m_response.status != HttpStatus::kNone &&
        std::exchange(m_response.result, ReadResult::Read) != ReadResult::Read)
        m_response.closesConnection = true;

    const bool wasRead = wasSent && m_response.result == ReadResult::Read;
    if (!wasRead || m_response.closesConnection || (m_settings.closeConnection && !keepConnection))
        Close();
    return wasRead || m_response.status == HttpStatus::kProxyAuthenticationRequired;
}

HttpResponse CUpdAtlExHttpClientT::ReadAnswer(const BodyHandling& handling) {
    return ReadResponse([this](std::span<char> buffer) { return Read(buffer); }, handling);
}

/// Takes only what has come already. What a server says to half of the data counts only as a refusal.
HttpResponse CUpdAtlExHttpClientT::ReadEarlyAnswer() {
    SetTimeout(0);
    const HttpResponse response = ReadAnswer({.expected = false});
    SetTimeout(m_settings.timeout);
    const bool isRefusal = m_settings.needsOnlyStatus && response.status >= HttpStatus::kBadRequest;
    return isRefusal || response.status == HttpStatus::kProxyAuthenticationRequired ? response : HttpResponse{};
}

bool CUpdAtlExHttpClientT::OpenConnection() {
    if (IsConnected())
        return true;
    if (m_proxy.host.empty())
        return Connect(m_url.BareHost(), m_url.port, m_wasSentByPublicServer);
    return Connect(m_proxy.host, static_cast<std::uint16_t>(m_proxy.port)) && EnterProxy();
}

bool CUpdAtlExHttpClientT::EnterProxy() {
    if (m_proxy.kind == Platform::ProxyKind::Https)
        return StartTls(m_proxy.host);
    if (m_proxy.kind == Platform::ProxyKind::Http)
        return true;
    const SocksAnswer answer = GoOnThroughSocks(m_proxy, m_url.BareHost(), m_url.port);
    if (answer == SocksAnswer::LoginRefused)
        m_response = {.result = ReadResult::Read, .status = HttpStatus::kProxyAuthenticationRequired};
    return answer == SocksAnswer::Opened;
}

std::string CUpdAtlExHttpClientT::BuildRequest(const std::string& authorizationLine, bool keepConnection) const {
    const bool isDirect = !SpeaksWithProxy();
    std::string request = m_settings.method + ' ' + (isDirect ? m_url.path + m_url.extra : m_url.Absolute());
    request += " HTTP/1.1\r\n";

    if (!isDirect)
        request += Line("Host", m_url.HostAndPort());
    if (!m_settings.data.empty())
        request += Line("Content-Length", std::to_string(m_settings.data.size()));
    if (!m_settings.contentType.empty())
        request += Line("Content-Type", m_settings.contentType);
    if (keepConnection)
        request += Line("Proxy-Connection", "Keep-Alive");
    request += m_settings.extraHeaders;
    if (m_settings.closeConnection && !keepConnection)
        request += Line("Connection", "close");
    request += authorizationLine;
    if (isDirect)
        request += Line("Host", m_url.host);
    return request.append(Line("User-Agent", "Microsoft-ATL-Native/8.00")).append(kLineEnd);
}

// What follows an answer

bool CUpdAtlExHttpClientT::HandleStatus() {
    for (int redirects = 0;;) {
        if (m_response.status == HttpStatus::kProxyAuthenticationRequired) {
            if (!RunAuthentication())
                return false;
            continue;
        }
        if (!IsRedirect(m_response.status))
            return IsFinalAndGood(m_response.status);
        if (!m_settings.followRedirects || ++redirects > kMostRedirects)
            return false;

        const std::optional<std::string> location = m_response.FindHeader("Location");
        if (!location)
            return true;
        if (!FollowRedirect(*location))
            return false;
    }
}

bool CUpdAtlExHttpClientT::FollowRedirect(const std::string& location) {
    const std::optional<RequestUrl> target = m_url.ResolveRedirectTarget(location);
    if (!target || !MayLeadTo(*target))
        return false;

    // HTTP/1.0 and some proxies serve one request on a connection, and close it without saying so.
    const bool mayClose = SpeaksWithProxy() || m_response.statusLine.starts_with("HTTP/1.0");
    if ((mayClose && !m_response.HeaderIs("Connection", "keep-alive")) || target->HostAndPort() != m_url.HostAndPort())
        Close();
    m_url = *target;
    return Exchange({}, false);
}

/// Without a proxy, Connect has the last word: a name may have another address by then.
bool CUpdAtlExHttpClientT::MayLeadTo(const RequestUrl& target) {
    const bool isOtherHost = !EqualAsciiNoCase(target.host, m_url.host);
    if (isOtherHost && m_settings.method == "POST")
        return false;
    if (m_proxy.host.empty()) {
        m_wasSentByPublicServer |= IsPeerPublic();
        return true;
    }
    if (!isOtherHost)
        return true;
    m_wasSentByPublicServer = m_wasSentByPublicServer || IsPublic(m_url.BareHost());
    return !m_wasSentByPublicServer || IsPublic(target.BareHost());
}

/// True when a new answer is there. The first of our schemes that the proxy knows decides, even when it has failed: the
/// next one may send in the clear what this one has kept secret.
bool CUpdAtlExHttpClientT::RunAuthentication() {
    if (!SpeaksWithProxy())
        return false;

    const HttpResponse challenged = m_response;
    const std::vector<std::string_view> challenges = ReadChallenges(challenged.FindHeaders("Proxy-Authenticate"));
    const auto isOffered = [&](const Scheme& scheme) {
        return std::ranges::any_of(challenges, [&](std::string_view each) { return IsOfScheme(each, scheme.name); });
    };
    const auto scheme = std::ranges::find_if(m_schemes, isOffered);
    return scheme != m_schemes.end() && !scheme->failed &&
           std::ranges::any_of(challenges, [&](std::string_view each) { return Answer(*scheme, each); });
}

bool CUpdAtlExHttpClientT::Answer(Scheme& scheme, std::string_view challenge) {
    if (!IsOfScheme(challenge, scheme.name) || !scheme.object->Authenticate(*this, challenge))
        return false;
    // tinyproxy refuses a wrong password as if it were the server
    if (m_response.status == HttpStatus::kUnauthorized && m_response.FindHeader("WWW-Authenticate") == challenge)
        m_response.status = HttpStatus::kProxyAuthenticationRequired;
    scheme.failed = m_response.status == HttpStatus::kProxyAuthenticationRequired;
    return true;
}

} // namespace UpdATLEx
