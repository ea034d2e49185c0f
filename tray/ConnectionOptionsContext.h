#pragma once

#include "app/connection/ConnectionOptions.h"
#include "core/system/PostponedExec.h"

/// Never asks the user, so that only stored credentials reach a proxy. It belongs to the thread that makes it.
class ConnectionOptionsContext final : public VeskUtil::ConnectionOptions::IExtContext {
public:
    std::shared_ptr<VeskCommon::PostponedExec> GetHandle() const override { return m_executor; }
    bool AskCredentials(const VeskUtil::ConnectionOptions::IClientIdentity&, const std::wstring&) override {
        return false;
    }

private:
    const std::shared_ptr<VeskCommon::PostponedExec> m_executor = std::make_shared<VeskCommon::PostponedExec>();
};

/// The notifier trusts itself.
class ConnectionOptionsIdentityWrapper final : public VeskUtil::ConnectionOptions::IClientIdentity {
public:
    bool IsAllowed(int) const override { return true; }
};
