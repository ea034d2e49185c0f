#include "update/protocol/testing/ConnectionFixture.h"

#include "app/connection/SystemProxy.h"
#include "platform/settings/Registry.h"
#include "update/packages/PublicKey.h"
#include "update/settings/ServerList.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;

struct ConnectionFixture::Program : Options::IExtContext, Options::IClientIdentity {
    explicit Program(ConnectionFixture& test) : test(test) {}

    bool IsAllowed(int) const override { return true; }
    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return nullptr; }

    bool AskCredentials(const IClientIdentity&, const std::wstring& reason) override {
        test.m_events.push_back(L"asked: " + reason);
        if (test.m_passwords.empty())
            return false;

        Options::SetLogin({L"ann", test.m_passwords.front()}, false);
        test.m_passwords.pop_front();
        return true;
    }

    ConnectionFixture& test;
};

ConnectionFixture::ConnectionFixture() {
    for (const char* name : {"http_proxy", "https_proxy", "no_proxy", "HTTP_PROXY", "HTTPS_PROXY", "NO_PROXY"})
        unsetenv(name);
    Options::Set({});
    RegDeleteTreeW(HKEY_CURRENT_USER, L"Software");
    RegDeleteTreeW(HKEY_LOCAL_MACHINE, L"Software");
}

void ConnectionFixture::UseServers(std::vector<std::wstring> servers) {
    RegistryHelper::SetUseDefaultServers(false);
    RegistryHelper::WriteCustomServers(std::make_shared<std::vector<std::wstring>>(std::move(servers)));
}

void ConnectionFixture::UseProxy(int port, const std::wstring& password) {
    Options::Set({Options::ProxyMode::Custom, L"127.0.0.1", port, Options::AuthType::Custom, L"ann", password});
}

void ConnectionFixture::StopAfter(DWORD milliseconds) {
    CloseHandle(CreateThread([milliseconds, event = m_stopEvent] {
        Sleep(milliseconds);
        SetEvent(event.get());
    }));
}

const std::string& ConnectionFixture::GetPublicKeyText() const {
    return UpdateServerLib::PackagePublicKey();
}

ProxyOptionsRequest ConnectionFixture::GetProxyOptionsRequest() const {
    auto& test = const_cast<ConnectionFixture&>(*this);
    return [&test](const std::wstring& host, const std::wstring& protocol, Options::ProxyOptionsCallback reply) {
        const auto program = std::make_shared<Program>(test);
        const auto options = std::make_shared<Options::ProxyOptions>(Options(program), program);
        const auto settings = Options::Get();
        options->useProxy = settings->mode != Options::ProxyMode::None;
        options->address = settings->address;
        options->port = settings->port;
        options->authType = settings->authType;
        if (settings->mode == Options::ProxyMode::System && settings->address.empty()) {
            const SystemProxy proxy = GetSystemProxyForScheme(host, protocol);
            options->address = proxy.host;
            options->port = proxy.port;
        }
        test.PostToOwnerThread(std::bind_front(std::move(reply), options));
    };
}

void ConnectionFixture::PostToOwnerThread(std::function<void()> work) {
    if (m_isOwnerBusy)
        m_postponed.push_back(std::move(work));
    else
        work();
}

void ConnectionFixture::ReportAuthenticationFailure(const AtlHttpClient::up_server_descr& server,
                                                    const std::wstring& error) {
    m_events.push_back(L"authentication: " + server.url + L' ' + error);
}

void ConnectionFixture::ReportConnectionFailure(const AtlHttpClient::up_server_descr& server,
                                                const std::wstring& error) {
    m_events.push_back(L"connection: " + server.url + L' ' + error);
}
