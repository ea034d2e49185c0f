#pragma once

#include "platform/Types.h"

#include <functional>
#include <memory>
#include <string>

namespace VeskCommon {
class PostponedExec;
}

namespace VeskUtil {

/// How everything that goes on line learns which proxy to use, and how to log in at it. All objects of a process share
/// one record of settings. They are made on the UI thread, and any thread may use them.
class ConnectionOptions {
public:
    enum class ProxyMode { None, System, Custom };
    /// Transparent is the logged-on user's own credentials, by NTLM.
    enum class AuthType { None, Transparent, Custom };

    struct ProxySettings {
        static constexpr int kDefaultPort = 80;

        ProxyMode mode = ProxyMode::None;
        std::wstring address;
        int port = kDefaultPort;
        AuthType authType = AuthType::None;
        std::wstring login;
        std::wstring password;
        /// Plug-ins get login and password without the user being asked.
        bool trustAllModules = false;

        bool operator==(const ProxySettings&) const = default;
    };

    struct AuthData {
        std::wstring login;
        std::wstring password;
    };

    /// Who asks.
    class IClientIdentity {
    public:
        /// When a client may have the stored credentials.
        enum Kind : int { kAlways = 0, kWhenTrusted = 1 };

        virtual ~IClientIdentity() = default;
        virtual bool IsAllowed(int kind) const = 0;
    };

    /// What is needed from the program around.
    class IExtContext {
    public:
        virtual ~IExtContext() = default;
        /// Runs work on the UI thread. Any thread asks for it.
        virtual std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const = 0;
        /// On the UI thread. True when the user has stored credentials for the client.
        virtual bool AskCredentials(const IClientIdentity& identity, const std::wstring& reason) = 0;
    };

    class ProxyOptions;
    using ProxyOptionsCallback = std::function<void(std::shared_ptr<ProxyOptions>)>;

    explicit ConnectionOptions(std::shared_ptr<IExtContext> context);

    /// Read from the registry on first use.
    static std::shared_ptr<const ProxySettings> Get();
    /// Also writes them to the registry. When that fails it throws, and they hold for this run only.
    static void Set(ProxySettings settings);
    /// The same for the login alone, with which the proxy is asked from now on.
    static void SetLogin(AuthData login, bool trustAllModules);
    /// Whether the registry has any.
    static bool HasStoredSettings();

    /// Returns at once. The callback runs later on the UI thread, unless the context's executor has been stopped. The
    /// address is a URL or a host, the protocol a scheme such as "HTTP".
    void RequestProxyOptions(std::shared_ptr<IClientIdentity> identity, const std::wstring& address,
                             const std::wstring& protocol, ProxyOptionsCallback callback) const;

private:
    bool AskOnUiThread(const std::shared_ptr<IClientIdentity>& identity, const std::wstring& reason) const;

    std::shared_ptr<IExtContext> m_context;
    DWORD m_uiThread;
};

/// The way to one server, for one client.
class ConnectionOptions::ProxyOptions {
public:
    ProxyOptions(ConnectionOptions options, std::shared_ptr<IClientIdentity> identity)
        : m_options(std::move(options)), m_identity(std::move(identity)) {}

    /// The login and password to begin with: the stored ones, or else those of the system's settings.
    AuthData GetKnownAuthData() const;

    /// Those; null when the client may not have them, or the user refuses. The user is asked,
    /// and told the reason, with `askUser` and for a plug-in that is not trusted. Another thread than the UI thread
    /// then waits for that one, which must not be waiting for it.
    std::shared_ptr<const AuthData> RequestAuthData(bool askUser, const std::wstring& reason) const;

    /// The same after the proxy has refused a request. The user is asked, and told the reason if a login was refused:
    /// there may have been none. Null also when the proxy takes no login from the user.
    std::shared_ptr<const AuthData> RequestAuthDataAgain(const std::wstring& reason) const;

    bool TakesLogin() const { return useProxy && authType != AuthType::Transparent; }

    /// The others count only with a proxy.
    bool useProxy = false;
    std::wstring address;
    int port = 0;
    AuthType authType = AuthType::None;
    AuthData systemAuthData; ///< Empty without any.

private:
    ConnectionOptions m_options;
    std::shared_ptr<IClientIdentity> m_identity;
};

} // namespace VeskUtil
