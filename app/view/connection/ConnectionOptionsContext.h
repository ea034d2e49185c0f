#pragma once

#include "api/idl/Connection.h"
#include "api/util/ClientIdentity.h"
#include "app/connection/ConnectionOptions.h"

/// A client of the plug-in API as the connection options see it. Without an identity it is allowed nothing.
class ConnectionOptionsIdentityWrapper final : public VeskUtil::ConnectionOptions::IClientIdentity {
public:
    explicit ConnectionOptionsIdentityWrapper(ClientIdentityPtr identity) : m_identity(std::move(identity)) {}

    bool IsAllowed(int kind) const override;
    const ClientIdentityPtr& GetIdentity() const { return m_identity; }

private:
    ClientIdentityPtr m_identity;
};

/// What a client is to use for an address. The callback runs later, from the message loop. Throws without options.
void RequestClientProxyOptions(const VeskUtil::ConnectionOptions* options, ClientIdentityPtr client,
                               const std::wstring& address, const std::wstring& protocol,
                               std::function<void(VeskCore::IVeskProxyOptions*)> callback);

/// The main program's side of the connection options: it asks the user through CProxyNeedAuthDlg.
class ConnectionOptionsContext final : public VeskUtil::ConnectionOptions::IExtContext {
public:
    using OptionsGetter = std::function<std::shared_ptr<VeskUtil::ConnectionOptions>()>;

    /// Connection options around a new context. Once their owner has let go of them nobody is asked any more, although
    /// clients may still hold what they were given.
    static std::shared_ptr<VeskUtil::ConnectionOptions>
    MakeOptions(std::shared_ptr<VeskCommon::PostponedExec> executor);

    /// The function answers null when the options are gone.
    ConnectionOptionsContext(std::shared_ptr<VeskCommon::PostponedExec> executor, OptionsGetter getOptions)
        : m_executor(std::move(executor)), m_getOptions(std::move(getOptions)) {}

    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return m_executor; }
    bool AskCredentials(const VeskUtil::ConnectionOptions::IClientIdentity& identity,
                        const std::wstring& reason) override;

private:
    std::shared_ptr<VeskCommon::PostponedExec> m_executor;
    OptionsGetter m_getOptions;
};
