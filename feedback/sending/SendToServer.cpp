#include "feedback/sending/SendToServer.h"

#include "api/util/ClientIdentity.h"
#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/Exceptions.h"
#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "core/system/PostponedExec.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "feedback/sending/FeedbackEnvelope.h"
#include "feedback/sending/LoginPage.h"
#include "platform/sync/Sync.h"
#include "strings/FeedbackText.h"
#include "update/http/Requests.h"

using VeskUtil::ConnectionOptions;

namespace Feedback {
namespace {

AtlHttpClient::up_proxy_descr DescribeProxy(const ConnectionOptions::ProxyOptions& options,
                                            const ConnectionOptions::AuthData& login) {
    using AuthType = ConnectionOptions::AuthType;
    if (!options.useProxy)
        return {};
    return {.host = options.address,
            .port = options.port,
            .use_auth = options.authType != AuthType::None || !login.login.empty(),
            .use_ntlm = options.authType == AuthType::Transparent,
            .login = login.login,
            .password = login.password};
}

} // namespace

/// One send. Whoever still has something to do for it holds it: the connection's options, or the posting thread. The
/// user is only asked on the UI thread, where a stop is seen at once.
class SendToServer::SendWorker : public std::enable_shared_from_this<SendWorker> {
public:
    SendWorker(std::string text, ResultCallback onResult, std::shared_ptr<VeskCommon::PostponedExec> uiThread)
        : m_text(std::move(text)), m_uiThread(std::move(uiThread)), m_onResult(std::move(onResult)) {}
    ~SendWorker() { Report(false); }

    void OnProxyOptionsReady(std::shared_ptr<ConnectionOptions::ProxyOptions> options) {
        m_proxy = std::move(options);
        LogIn(false);
    }

    void Cancel() {
        SetEvent(m_stop.get());
        Report(false);
    }

private:
    using Login = std::shared_ptr<const ConnectionOptions::AuthData>;

    Login GetLogin() const {
        const bool hasLogin = m_proxy->useProxy && m_proxy->authType == ConnectionOptions::AuthType::Custom;
        return hasLogin ? m_proxy->RequestAuthData(false, {}) : std::make_shared<ConnectionOptions::AuthData>();
    }

    void LogIn(bool wasRejected) try {
        if (IsReported())
            return;
        const Login login =
            wasRejected ? m_proxy->RequestAuthDataAgain(LoadStringResource(FeedbackText::kLoginRejected)) : GetLogin();
        if (!login)
            return Report(false);
        if (IsReported()) // stopped while the user was typing
            return;
        const auto post = [self = shared_from_this(), proxy = DescribeProxy(*m_proxy, *login)] { self->Post(proxy); };
        const Tesvil::unique_handle thread(CreateThread(post));
    } catch (const std::exception& error) {
        Fail(error);
    }

    void Post(const AtlHttpClient::up_proxy_descr& proxy) try {
        const AtlHttpClient::up_server_descr server{.url = L"http://" + GetFeedbackServer(), .proxy = proxy};
        const std::string answer =
            AtlHttpClient::UpdHttpRequest(server, m_stop.get()).DeliverForAnswer(L"/v3/info/", m_text);
        if (IsLoginPage(answer))
            throw Tesvil::exception("a login page has answered");
        Report(true);
    } catch (const AtlHttpClient::auth_error_exception& error) {
        if (m_proxy->TakesLogin())
            m_uiThread->Post([self = shared_from_this()] { self->LogIn(true); });
        else
            Fail(error);
    } catch (const std::exception& error) {
        Fail(error);
    }

    void Fail(const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"SendToServer") << "feedback was not sent: " << error.what();
        Report(false);
    }

    bool IsReported() {
        const std::lock_guard lock(m_mutex);
        return !m_onResult;
    }

    void Report(bool sent) {
        ResultCallback onResult;
        {
            const std::lock_guard lock(m_mutex);
            onResult = std::exchange(m_onResult, nullptr);
        }
        if (onResult)
            onResult(sent);
    }

    const std::string m_text;
    const std::shared_ptr<VeskCommon::PostponedExec> m_uiThread;
    const Tesvil::unique_handle m_stop{CreateEventW(nullptr, TRUE, FALSE, nullptr)};
    std::shared_ptr<ConnectionOptions::ProxyOptions> m_proxy;
    std::mutex m_mutex;
    ResultCallback m_onResult;
};

void SendToServer::Start(const std::wstring& text, ResultCallback onResult) {
    Stop();
    const auto worker = std::make_shared<SendWorker>(WideToAnsi(text), std::move(onResult), m_uiThread);
    m_worker = worker;

    if (!m_connection)
        throw Tesvil::exception("connection options are absent");
    const auto program = std::make_shared<ConnectionOptionsIdentityWrapper>(std::make_shared<COMClientInternal>());
    m_connection->RequestProxyOptions(program, GetFeedbackServer(), L"http",
                                      [worker](auto proxy) { worker->OnProxyOptionsReady(std::move(proxy)); });
}

void SendToServer::Stop() {
    if (const auto worker = std::exchange(m_worker, {}).lock())
        worker->Cancel();
}

} // namespace Feedback
