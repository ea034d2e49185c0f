#pragma once

#include "update/installer/VeskUpdateInstaller.h"

/// Tells the listeners how installations go, and collects whether the program has to start anew. For any thread.
class InstallReporter {
public:
    explicit InstallReporter(const VeskUpdateInstaller::Owner& owner);

    /// Calls the function, which installs that package, and returns its answer. A failure is left to the caller to
    /// tell.
    bool Install(const UpdateServerLib::V3::PackageParsedName& package, const std::function<bool()>& install);
    /// With what the service or the installer has said, or nothing.
    void Fail(const std::string& fullName, const std::string& reason);
    /// All are installed.
    void Finish();

    UpdateInstallerSignaller& GetSignaller() { return m_signaller; }
    // For the UI thread.
    const std::string& GetLastFailure() const { return *m_lastFailure; }
    bool IsRestartRequired() const { return *m_restartRequired; }
    void RequireRestart() { *m_restartRequired = true; }

private:
    void AskLater(std::shared_ptr<IPackageRestartCheck> check) const;

    const VeskUpdateInstaller::Owner& m_owner;
    UpdateInstallerSignaller m_signaller;
    // These two are for the UI thread.
    const std::shared_ptr<bool> m_restartRequired = std::make_shared<bool>(false);
    const std::shared_ptr<std::string> m_lastFailure = std::make_shared<std::string>();
};
