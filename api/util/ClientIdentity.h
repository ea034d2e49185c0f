#pragma once

#include <memory>
#include <string>

/// For whom an object of the API was made. Two identities are the same client only when they are the same object.
/// They never change, so any thread may use them.
class ICOMClientIdentity {
public:
    /// The program may do everything and an unknown client nothing; a plug-in gets the answer that is passed in.
    virtual bool IsPermitted(bool answerForPlugin) const = 0;
    /// The sentence of the proxy log-in dialog when this client needs the internet.
    virtual std::wstring GetProxyAuthPrompt() const = 0;
    /// For logs.
    virtual std::wstring GetName() const = 0;
    virtual ~ICOMClientIdentity() = default;
};

using ClientIdentityPtr = std::shared_ptr<ICOMClientIdentity>;

/// The program's own code.
class COMClientInternal final : public ICOMClientIdentity {
public:
    bool IsPermitted(bool) const override { return true; }
    std::wstring GetProxyAuthPrompt() const override;
    std::wstring GetName() const override { return L"Internal"; }
};

class COMClientPlugin final : public ICOMClientIdentity {
public:
    /// Takes the name from the plug-in's description.
    explicit COMClientPlugin(std::wstring pluginName) : m_name(std::move(pluginName)) {}

    bool IsPermitted(bool answerForPlugin) const override { return answerForPlugin; }
    std::wstring GetProxyAuthPrompt() const override;
    std::wstring GetName() const override { return m_name; }

private:
    std::wstring m_name;
};

/// A client in another process, or one that has not said who it is.
class COMClientUnknown final : public ICOMClientIdentity {
public:
    bool IsPermitted(bool) const override { return false; }
    std::wstring GetProxyAuthPrompt() const override { return {}; }
    std::wstring GetName() const override { return L"unknown"; }
};
