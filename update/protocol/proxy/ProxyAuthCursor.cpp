#include "update/protocol/proxy/ProxyAuthCursor.h"

namespace UpdateUtil {

std::vector<ProxyAuthVariant> MakeProxyAuthVariants(CredentialsSupplier supplier) {
    return {{ProxyAuthVariant::kNone}, {ProxyAuthVariant::kNtlm}, {ProxyAuthVariant::kBasic, std::move(supplier)}};
}

bool ProxyAuthCursor::ApplyNext(AtlHttpClient::up_proxy_descr& proxy) try {
    if (Exhausted())
        return false;

    const ProxyAuthVariant& variant = m_variants[m_position++];
    proxy.use_auth = variant.kind != ProxyAuthVariant::kNone;
    proxy.use_ntlm = variant.kind == ProxyAuthVariant::kNtlm;
    if (variant.kind == ProxyAuthVariant::kBasic) {
        variant.supplier(proxy.login, proxy.password);
    } else if (proxy.use_auth || !proxy.use_system_proxy) { // whose settings may have a login of their own
        proxy.login.clear();
        proxy.password.clear();
    }
    return true;
} catch (const std::exception&) {
    return false;
}

} // namespace UpdateUtil
