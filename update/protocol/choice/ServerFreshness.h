#pragma once

#include "update/http/CurlHttpRequester.h"

#include <chrono>
#include <optional>

namespace UpdateServerLib {

/// Reads "Sun, 06 Nov 1994 08:49:37 GMT", whatever follows it.
std::optional<std::chrono::sys_seconds> ParseHttpDate(const std::string& text);

/// Whether the server's list of packages, by the server's own clock, expired at most six hours ago. False when the
/// answer does not tell. The errors of the transport pass.
bool CheckServerFreshness(const std::wstring& server, const ProxyParams& proxy, HANDLE stopEvent);

} // namespace UpdateServerLib
