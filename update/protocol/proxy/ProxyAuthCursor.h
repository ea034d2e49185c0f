#pragma once

#include "update/http/up_server_descr.h"

#include <functional>
#include <vector>

namespace UpdateUtil {

/// Fills login and password, if it has any.
using CredentialsSupplier = std::function<void(std::wstring& login, std::wstring& password)>;

/// One way to log in at a proxy.
struct ProxyAuthVariant {
    enum Kind { kNone, kNtlm, kBasic };

    Kind kind;
    CredentialsSupplier supplier; ///< Only for kBasic.
};

/// None, NTLM, and Basic with that supplier.
std::vector<ProxyAuthVariant> MakeProxyAuthVariants(CredentialsSupplier supplier);

class ProxyAuthCursor {
public:
    explicit ProxyAuthCursor(std::vector<ProxyAuthVariant> variants) : m_variants(std::move(variants)) {}

    void Reset() { m_position = 0; }
    bool Exhausted() const { return m_position >= m_variants.size(); }

    /// Sets the proxy's way to log in to the next variant. False when there is none, and when its supplier throws.
    bool ApplyNext(AtlHttpClient::up_proxy_descr& proxy);

private:
    std::vector<ProxyAuthVariant> m_variants;
    std::size_t m_position = 0;
};

} // namespace UpdateUtil
