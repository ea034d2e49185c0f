#include "update/installer/InstallerChain.h"

#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/protocol/Stopping.h"

using UpdateServerLib::V3::PackageParsedName;
using UpdateUtil::ThrowIfStopped;

bool IsInstalledNow(UpdateUtil::IPackagesInfoStorage& catalog, const PackageParsedName& package) {
    catalog.Refresh();
    return catalog.IsInstalled(package);
}

InstallerChain::InstallerChain(const VeskUpdateInstaller::Owner& owner, HANDLE stopEvent)
    : m_catalog(*owner.engine.GetPackagesCatalog()), m_stopEvent(stopEvent), m_installers(owner.makeInstallers()) {}

std::optional<FailedInstallation> InstallerChain::InstallAll(const std::vector<std::string>& fullNames,
                                                             InstallReporter& reporter) const {
    for (const std::string& fullName : fullNames) {
        ThrowIfStopped(m_stopEvent);
        const PackageParsedName package(fullName);
        std::string reason;
        if (!reporter.Install(package, [&] { return InstallPackage(package, reason); }))
            return FailedInstallation{fullName, reason};
    }
    return std::nullopt;
}

bool InstallerChain::InstallPackage(const PackageParsedName& package, std::string& reason) const {
    return std::ranges::any_of(m_installers, [&](const PackageInstaller& install) {
        ThrowIfStopped(m_stopEvent);
        const InstallationAttempt attempt = install(package);
        if (reason.empty())
            reason = attempt.failure;
        return attempt.hasRun && IsInstalledNow(m_catalog, package);
    });
}
