#pragma once

#include <curl/curl.h>

namespace Platform {

/// Whether a SOCKS proxy wants another login, by the CURLINFO_PROXY_ERROR of a transfer. A proxy that speaks HTTP says
/// so with status 407.
constexpr bool IsSocksLoginRefused(long proxyError) {
    return proxyError == CURLPX_NO_AUTH || proxyError == CURLPX_USER_REJECTED;
}

} // namespace Platform
