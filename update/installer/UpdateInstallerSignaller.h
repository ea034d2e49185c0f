#pragma once

#include "update/engine/Connection.h"

#include <boost/signals2/signal.hpp>
#include <string>

/// What the installation of packages tells. Listeners connect on the UI thread, and are called there, in their order
/// and never inside the call that raises the event.
class IUpdateInstallerSignaller {
public:
    using Connection = UpdateUtil::Connection;
    /// With the package's full name.
    using NameSlot = std::function<void(const std::string&)>;

    virtual ~IUpdateInstallerSignaller() = default;

    [[nodiscard]] virtual Connection ConnectPackageInstallStarted(NameSlot slot) = 0;
    [[nodiscard]] virtual Connection ConnectPackageInstalled(NameSlot slot) = 0;
    /// All packages are installed.
    [[nodiscard]] virtual Connection ConnectInstallFinished(UpdateUtil::Slot slot) = 0;
    /// It ends the run.
    [[nodiscard]] virtual Connection ConnectPackageInstallFailed(NameSlot slot) = 0;
    /// The run ended by an unexpected error, or was stopped.
    [[nodiscard]] virtual Connection ConnectInstallError(UpdateUtil::Slot slot) = 0;
};

class UpdateInstallerSignaller final : public IUpdateInstallerSignaller {
public:
    /// Brings work to the UI thread. It must outlive the signaller's users, but not the work that it still holds.
    using Post = std::function<void(std::function<void()>)>;

    explicit UpdateInstallerSignaller(Post post);
    ~UpdateInstallerSignaller() override;

    Connection ConnectPackageInstallStarted(NameSlot slot) override;
    Connection ConnectPackageInstalled(NameSlot slot) override;
    Connection ConnectInstallFinished(UpdateUtil::Slot slot) override;
    Connection ConnectPackageInstallFailed(NameSlot slot) override;
    Connection ConnectInstallError(UpdateUtil::Slot slot) override;

    // From any thread.
    void PackageInstallStarted(const std::string& fullName);
    void PackageInstalled(const std::string& fullName);
    void InstallFinished();
    void PackageInstallFailed(const std::string& fullName);
    void InstallError();

private:
    struct Signals;

    Post m_post;
    std::shared_ptr<Signals> m_signals;
};
