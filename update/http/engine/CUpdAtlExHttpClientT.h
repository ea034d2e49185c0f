#pragma once

#include "update/http/engine/HttpResponse.h"
#include "update/http/engine/RequestUrl.h"
#include "update/http/engine/ZEvtSyncSocket.h"

namespace UpdATLEx {

class CUpdAtlExBaseAuthObject;

/// What it views must last for the request.
struct RequestSettings {
    std::string method = "GET";
    std::string extraHeaders; ///< Whole lines.
    bool closeConnection = false;
    std::string contentType;
    std::string_view data;
    bool followRedirects = true;
    DWORD timeout = 10'000; ///< Milliseconds, of each wait.
    BodyCallback onBody;
    bool keepBody = true;
    /// The status tells all: an answer that breaks off behind it is as good as whole.
    bool needsOnlyStatus = false;
};

/// Our own HTTP/1.1 client, without TLS: one request at a time, with its redirects and the logging in at a proxy. It
/// belongs to one thread, and reports failures by its results. What is posted follows no redirect to another host, and
/// a server on the Internet leads nobody into a private network.
class CUpdAtlExHttpClientT : public ZEvtSyncSocket {
public:
    CUpdAtlExHttpClientT();
    ~CUpdAtlExHttpClientT() override;

    /// Its login is for a SOCKS proxy only.
    void SetProxy(Platform::ProxyServer proxy);
    /// For the proxy's challenges of that scheme. The safest comes first: a later one is used only with a proxy that
    /// doesn't know those before it. A server's own challenge is never answered.
    void AddAuthObject(std::string scheme, std::unique_ptr<CUpdAtlExBaseAuthObject> object);

    /// The address is UTF-8 and not yet escaped. True when the last answer was read whole and has a status from 200 to
    /// 206, 304 or 305, or is a redirect that names no target. After a failure the connection is closed.
    bool PerformRequest(std::string_view url, const RequestSettings& settings);
    /// The last answer, of which PerformRequest has told. A SOCKS proxy that refuses the login has its status 407, too.
    const HttpResponse& GetResponse() const { return m_response; }

    // For the authentication objects

    /// Sends the current request again with "Proxy-Authorization". True when an answer was read.
    bool Retry(const std::string& authorization, bool keepConnection);
    const std::string& GetProxyHost() const { return m_proxy.host; }
    // What the current request asks of the proxy
    const std::string& GetMethod() const { return m_settings.method; }
    std::string GetProxyTarget() const { return m_url.Absolute(); }

private:
    struct Scheme {
        std::string name;
        std::unique_ptr<CUpdAtlExBaseAuthObject> object;
        bool failed = false;
    };

    bool Exchange(const std::string& authorizationLine, bool keepConnection);
    HttpResponse ReadAnswer(const BodyHandling& handling);
    HttpResponse ReadEarlyAnswer();
    bool OpenConnection();
    bool EnterProxy();
    /// Otherwise requests are as for the server itself.
    bool SpeaksWithProxy() const { return !m_proxy.host.empty() && m_proxy.kind != Platform::ProxyKind::Socks; }
    std::string BuildRequest(const std::string& authorizationLine, bool keepConnection) const;

    bool HandleStatus();
    bool FollowRedirect(const std::string& location);
    bool MayLeadTo(const RequestUrl& target);
    bool RunAuthentication();
    bool Answer(Scheme& scheme, std::string_view challenge);

    Platform::ProxyServer m_proxy; ///< Without a host for none.
    std::vector<Scheme> m_schemes;
    RequestSettings m_settings;
    RequestUrl m_url;
    bool m_wasSentByPublicServer = false; ///< By a redirect.
    HttpResponse m_response;
};

} // namespace UpdATLEx
