#include "app/view/connection/ConnectionOptionsContext.h"

#include "app/view/connection/CProxyNeedAuthDlg.h"
#include "app/view/connection/VeskProxyOptionsCom.h"
#include "core/Exceptions.h"
#include "platform/windows/Session.h"

using VeskUtil::ConnectionOptions;

bool ConnectionOptionsIdentityWrapper::IsAllowed(int kind) const {
    return m_identity && (kind == kAlways || kind == kWhenTrusted) && m_identity->IsPermitted(kind == kWhenTrusted);
}

void RequestClientProxyOptions(const ConnectionOptions* options, ClientIdentityPtr client, const std::wstring& address,
                               const std::wstring& protocol,
                               std::function<void(VeskCore::IVeskProxyOptions*)> callback) {
    if (!options)
        throw Tesvil::exception("connection options are absent");
    options->RequestProxyOptions(std::make_shared<ConnectionOptionsIdentityWrapper>(std::move(client)), address,
                                 protocol, [callback = std::move(callback)](auto proxy) {
                                     callback(MakeObject<VeskUtil::VeskProxyOptionsCom>(std::move(proxy)).Get());
                                 });
}

std::shared_ptr<ConnectionOptions>
ConnectionOptionsContext::MakeOptions(std::shared_ptr<VeskCommon::PostponedExec> executor) {
    const auto wayBack = std::make_shared<std::weak_ptr<ConnectionOptions>>();
    const auto options = std::make_shared<ConnectionOptions>(
        std::make_shared<ConnectionOptionsContext>(std::move(executor), [wayBack] { return wayBack->lock(); }));
    *wayBack = options;
    return options;
}

bool ConnectionOptionsContext::AskCredentials(const ConnectionOptions::IClientIdentity& identity,
                                              const std::wstring& reason) {
    const auto options = m_getOptions();
    if (!options || !HasUser() || IsSessionEnding())
        return false;

    const auto* wrapper = dynamic_cast<const ConnectionOptionsIdentityWrapper*>(&identity);
    const ClientIdentityPtr client =
        wrapper && wrapper->GetIdentity() ? wrapper->GetIdentity() : std::make_shared<COMClientUnknown>();
    return CProxyNeedAuthDlg(*options, client, reason).DoModal() == IDOK;
}
