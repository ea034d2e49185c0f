#pragma once

#include <functional>
#include <string>

namespace LumoLayer {

/// The way to the web, as the user has set it for the layers.
struct TRegRecord {
    /// Anything else is the server named here.
    enum ProxyType : int { kNoProxy = 0, kSystemProxy = 1, kOwnProxy = 2 };

    int proxyType = kSystemProxy;
    std::wstring server = L"127.0.0.1";
    int port = 80;
    bool saveCredentials = true;
    std::wstring user;
    std::wstring password;
    bool operator==(const TRegRecord&) const = default;
};

/// Where the settings are kept, and who asks the user for a login. All may be empty.
struct ProxyAccess {
    std::function<TRegRecord()> load;
    std::function<void(const TRegRecord& settings)> save;
    /// Shows user, password and whether to save them, and puts in what the user has entered. False when he cancels.
    std::function<bool(TRegRecord& settings)> askLogin;
};

/// The settings with the proxy for that address, which may be the system's, as their server. Empty for none. It may
/// take seconds.
TRegRecord FindProxy(TRegRecord settings, const std::string& url);

} // namespace LumoLayer
