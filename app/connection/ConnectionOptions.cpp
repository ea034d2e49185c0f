#include "app/connection/ConnectionOptions.h"

#include "app/connection/SystemProxy.h"
#include "app/connection/store/StoredProxySettings.h"
#include "core/system/PostponedExec.h"
#include "platform/sync/Sync.h"

#include <future>
#include <thread>

namespace VeskUtil {
namespace {

using ProxySettings = ConnectionOptions::ProxySettings;

struct Store {
    std::mutex mutex;
    std::shared_ptr<const ProxySettings> settings = std::make_shared<ProxySettings>(ReadProxySettings());
};

Store& TheStore() {
    static Store store;
    return store;
}

void UseProxy(ConnectionOptions::ProxyOptions& options, const std::wstring& address, int port,
              ConnectionOptions::AuthType authType) {
    options.useProxy = true;
    options.address = address;
    options.port = port;
    options.authType = authType;
}

} // namespace

ConnectionOptions::ConnectionOptions(std::shared_ptr<IExtContext> context)
    : m_context(std::move(context)), m_uiThread(GetCurrentThreadId()) {}

std::shared_ptr<const ProxySettings> ConnectionOptions::Get() {
    Store& store = TheStore();
    const std::lock_guard lock(store.mutex);
    return store.settings;
}

void ConnectionOptions::Set(ProxySettings settings) {
    Store& store = TheStore();
    const std::lock_guard lock(store.mutex);
    store.settings = std::make_shared<ProxySettings>(std::move(settings));
    WriteProxySettings(*store.settings);
}

void ConnectionOptions::SetLogin(AuthData login, bool trustAllModules) {
    ProxySettings settings = *Get();
    settings.authType = AuthType::Custom;
    settings.login = std::move(login.login);
    settings.password = std::move(login.password);
    settings.trustAllModules = trustAllModules;
    Set(std::move(settings));
}

bool ConnectionOptions::HasStoredSettings() {
    return HasProxySettingsKey();
}

void ConnectionOptions::RequestProxyOptions(std::shared_ptr<IClientIdentity> identity, const std::wstring& address,
                                            const std::wstring& protocol, ProxyOptionsCallback callback) const {
    const auto settings = Get();
    const auto executor = m_context->GetHandle();
    auto options = std::make_shared<ProxyOptions>(*this, std::move(identity));
    if (settings->mode == ProxyMode::Custom)
        UseProxy(*options, settings->address, settings->port, settings->authType);
    if (settings->mode != ProxyMode::System)
        return executor->Post(std::bind_front(std::move(callback), std::move(options)));

    // The system's exceptions may need a name server. The callback moves on, so that it ends on the UI thread.
    std::thread([=, callback = std::move(callback)]() mutable {
        if (const SystemProxy proxy = GetSystemProxyForScheme(address, protocol); !proxy.host.empty()) {
            const bool hasLogin = settings->authType == AuthType::None && !proxy.login.empty();
            UseProxy(*options, proxy.host, proxy.port, hasLogin ? AuthType::Custom : settings->authType);
            options->systemAuthData = {proxy.login, proxy.password};
        }
        executor->Post(std::bind_front(std::move(callback), std::move(options)));
    }).detach();
}

bool ConnectionOptions::AskOnUiThread(const std::shared_ptr<IClientIdentity>& identity,
                                      const std::wstring& reason) const {
    const auto ask = [context = m_context, identity, reason] { return context->AskCredentials(*identity, reason); };
    if (GetCurrentThreadId() == m_uiThread)
        return ask();

    auto question = std::make_shared<std::packaged_task<bool()>>(ask);
    std::future<bool> answer = question->get_future();
    m_context->GetHandle()->Post([question = std::move(question)] { (*question)(); });
    try {
        return answer.get();
    } catch (const std::future_error&) {
        // A stopped executor has dropped the question.
        return false;
    }
}

std::shared_ptr<const ConnectionOptions::AuthData>
ConnectionOptions::ProxyOptions::RequestAuthData(bool askUser, const std::wstring& reason) const {
    if (!m_identity->IsAllowed(IClientIdentity::kAlways)) {
        if (!m_identity->IsAllowed(IClientIdentity::kWhenTrusted))
            return nullptr;
        askUser |= !Get()->trustAllModules;
    }
    if (askUser && !m_options.AskOnUiThread(m_identity, reason))
        return nullptr;

    return std::make_shared<AuthData>(GetKnownAuthData());
}

std::shared_ptr<const ConnectionOptions::AuthData>
ConnectionOptions::ProxyOptions::RequestAuthDataAgain(const std::wstring& reason) const {
    return TakesLogin() ? RequestAuthData(true, GetKnownAuthData().login.empty() ? L"" : reason) : nullptr;
}

ConnectionOptions::AuthData ConnectionOptions::ProxyOptions::GetKnownAuthData() const {
    const auto settings = Get();
    return settings->login.empty() ? systemAuthData : AuthData{settings->login, settings->password};
}

} // namespace VeskUtil
