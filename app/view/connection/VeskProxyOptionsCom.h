#pragma once

#include "api/idl/Connection.h"
#include "app/connection/ConnectionOptions.h"
#include "platform/objects/ComPtr.h"
#include "platform/objects/Object.h"

namespace VeskHidden {

/// For the program's own code. It has no proxy; any thread may call it directly.
struct IVeskProxyOptionsPriv : IUnknown {
    static constexpr IID kIid{0x6D0B7E52, 0x3A1C, 0x4F88, {0x9B, 0x27, 0xC4, 0x5E, 0x71, 0xA9, 0x0D, 0x36}};

    /// As RequestProxyAuthData, but an empty stored login is no reason to ask the user.
    virtual HRESULT RequestAuthData(bool forceDialog, BSTR message, VeskCore::IVeskAuthData** authData) = 0;
};

} // namespace VeskHidden

namespace VeskUtil {

/// The way to a server as the plug-in API hands it out: clients take the address for a host's name, and know no proxy
/// but one that speaks plain HTTP. For any other there is none.
class VeskProxyOptionsCom final : public Object<VeskCore::IVeskProxyOptions, VeskHidden::IVeskProxyOptionsPriv> {
public:
    explicit VeskProxyOptionsCom(std::shared_ptr<ConnectionOptions::ProxyOptions> options);

    HRESULT get_UseProxy(VARIANT_BOOL* useProxy) override;
    HRESULT get_ProxyAddr(BSTR* address) override;
    HRESULT get_ProxyPort(LONG* port) override;
    HRESULT get_AuthType(VeskCore::ProxyAuthType* type) override;
    HRESULT RequestProxyAuthData(VARIANT_BOOL forceDialog, BSTR message, VeskCore::IVeskAuthData** authData) override;

    HRESULT RequestAuthData(bool forceDialog, BSTR message, VeskCore::IVeskAuthData** authData) override;

private:
    std::shared_ptr<ConnectionOptions::ProxyOptions> m_options;
};

ComPtr<VeskCore::IVeskAuthData> CreateAuthData(std::shared_ptr<const ConnectionOptions::AuthData> credentials);

} // namespace VeskUtil
