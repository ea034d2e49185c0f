#pragma once

#include "update/http/up_server_descr.h"

#include <functional>

namespace UpdateUtil {

/// They are called on the owner's thread, and may be empty. The wide texts are for the user.
struct ErrorCallbacks {
    std::function<void(const AtlHttpClient::up_server_descr&, const std::wstring&)> onAuthenticationFailed;
    std::function<void(const AtlHttpClient::up_server_descr&, const std::wstring&)> onConnectionFailed;
    std::function<void(const std::string&)> onUndefinedError;
};

} // namespace UpdateUtil
