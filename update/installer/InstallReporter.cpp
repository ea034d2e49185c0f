#include "update/installer/InstallReporter.h"

#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"

InstallReporter::InstallReporter(const VeskUpdateInstaller::Owner& owner) : m_owner(owner), m_signaller(owner.post) {}

bool InstallReporter::Install(const UpdateServerLib::V3::PackageParsedName& package,
                              const std::function<bool()>& install) {
    m_signaller.PackageInstallStarted(package.GetFullName());
    std::shared_ptr<IPackageRestartCheck> check =
        m_owner.makeRestartCheck(package, *m_owner.engine.GetPackagesCatalog()->GetSnapshot());
    if (!install())
        return false;

    AskLater(std::move(check));
    m_signaller.PackageInstalled(package.GetFullName());
    return true;
}

void InstallReporter::AskLater(std::shared_ptr<IPackageRestartCheck> check) const {
    m_owner.post([required = m_restartRequired, check = std::move(check)] { *required |= check->IsRestartNeeded(); });
}

void InstallReporter::Fail(const std::string& fullName, const std::string& reason) {
    m_owner.post([last = m_lastFailure, reason] { *last = reason; });
    m_signaller.PackageInstallFailed(fullName);
}

void InstallReporter::Finish() {
    m_signaller.InstallFinished();
}
