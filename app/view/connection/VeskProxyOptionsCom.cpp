#include "app/view/connection/VeskProxyOptionsCom.h"

#include "api/util/ApiCall.h"
#include "core/text/Conversion.h"
#include "platform/net/SystemProxy.h"

using VeskCore::IVeskAuthData;

namespace VeskUtil {
namespace {

using AuthType = ConnectionOptions::AuthType;

static_assert(static_cast<int>(AuthType::Transparent) == VeskCore::ProxyAuthTypeNTLM);
static_assert(static_cast<int>(AuthType::Custom) == VeskCore::ProxyAuthTypeCustom);

class VeskAuthData final : public Object<IVeskAuthData> {
public:
    explicit VeskAuthData(std::shared_ptr<const ConnectionOptions::AuthData> credentials)
        : m_credentials(std::move(credentials)) {}

    HRESULT get_Login(BSTR* login) override {
        return ApiResult(login, [&] { return m_credentials->login; });
    }

    HRESULT get_Password(BSTR* password) override {
        return ApiResult(password, [&] { return m_credentials->password; });
    }

private:
    std::shared_ptr<const ConnectionOptions::AuthData> m_credentials;
};

} // namespace

ComPtr<IVeskAuthData> CreateAuthData(std::shared_ptr<const ConnectionOptions::AuthData> credentials) {
    return MakeObject<VeskAuthData>(std::move(credentials));
}

VeskProxyOptionsCom::VeskProxyOptionsCom(std::shared_ptr<ConnectionOptions::ProxyOptions> options)
    : m_options(std::move(options)) {
    std::string host = WideToAnsi(m_options->address);
    const bool isForClients = Platform::TakeProxyKind(host) == Platform::ProxyKind::Http;
    m_options->address = isForClients ? AnsiToWide(host) : L"";
    if (isForClients)
        return;
    m_options->useProxy = false;
    m_options->port = 0;
    m_options->authType = AuthType::None;
}

HRESULT VeskProxyOptionsCom::get_UseProxy(VARIANT_BOOL* useProxy) {
    return ApiResult(useProxy, [&] { return m_options->useProxy; });
}

HRESULT VeskProxyOptionsCom::get_ProxyAddr(BSTR* address) {
    return ApiResult(address, [&] { return m_options->address; });
}

HRESULT VeskProxyOptionsCom::get_ProxyPort(LONG* port) {
    return ApiResult(port, [&] { return m_options->port; });
}

HRESULT VeskProxyOptionsCom::get_AuthType(VeskCore::ProxyAuthType* type) {
    return ApiResult(type, [&] { return m_options->authType; });
}

HRESULT VeskProxyOptionsCom::RequestProxyAuthData(VARIANT_BOOL forceDialog, BSTR message, IVeskAuthData** authData) {
    return RequestAuthData(forceDialog || m_options->GetKnownAuthData().login.empty(), message, authData);
}

HRESULT VeskProxyOptionsCom::RequestAuthData(bool forceDialog, BSTR message, IVeskAuthData** authData) {
    return ApiResult(authData, [&] {
        if (!m_options->useProxy || m_options->authType != AuthType::Custom)
            RefuseCall(E_FAIL);
        const auto credentials = m_options->RequestAuthData(forceDialog, std::wstring(BstrView(message)));
        return FalseIfNull(credentials ? CreateAuthData(credentials) : nullptr);
    });
}

} // namespace VeskUtil
