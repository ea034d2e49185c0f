#include "update/installer/UpdateInstallerSignaller.h"

/// What is posted shares them, so it may run after the signaller's end.
struct UpdateInstallerSignaller::Signals {
    boost::signals2::signal<void(const std::string&)> packageInstallStarted;
    boost::signals2::signal<void(const std::string&)> packageInstalled;
    boost::signals2::signal<void()> installFinished;
    boost::signals2::signal<void(const std::string&)> packageInstallFailed;
    boost::signals2::signal<void()> installError;
};

UpdateInstallerSignaller::UpdateInstallerSignaller(Post post)
    : m_post(std::move(post)), m_signals(std::make_shared<Signals>()) {}

UpdateInstallerSignaller::~UpdateInstallerSignaller() = default;

UpdateUtil::Connection UpdateInstallerSignaller::ConnectPackageInstallStarted(NameSlot slot) {
    return m_signals->packageInstallStarted.connect(std::move(slot));
}

UpdateUtil::Connection UpdateInstallerSignaller::ConnectPackageInstalled(NameSlot slot) {
    return m_signals->packageInstalled.connect(std::move(slot));
}

UpdateUtil::Connection UpdateInstallerSignaller::ConnectInstallFinished(UpdateUtil::Slot slot) {
    return m_signals->installFinished.connect(std::move(slot));
}

UpdateUtil::Connection UpdateInstallerSignaller::ConnectPackageInstallFailed(NameSlot slot) {
    return m_signals->packageInstallFailed.connect(std::move(slot));
}

UpdateUtil::Connection UpdateInstallerSignaller::ConnectInstallError(UpdateUtil::Slot slot) {
    return m_signals->installError.connect(std::move(slot));
}

void UpdateInstallerSignaller::PackageInstallStarted(const std::string& fullName) {
    m_post([signals = m_signals, fullName] { signals->packageInstallStarted(fullName); });
}

void UpdateInstallerSignaller::PackageInstalled(const std::string& fullName) {
    m_post([signals = m_signals, fullName] { signals->packageInstalled(fullName); });
}

void UpdateInstallerSignaller::InstallFinished() {
    m_post([signals = m_signals] { signals->installFinished(); });
}

void UpdateInstallerSignaller::PackageInstallFailed(const std::string& fullName) {
    m_post([signals = m_signals, fullName] { signals->packageInstallFailed(fullName); });
}

void UpdateInstallerSignaller::InstallError() {
    m_post([signals = m_signals] { signals->installError(); });
}
