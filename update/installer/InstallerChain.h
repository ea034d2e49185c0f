#pragma once

#include "update/installer/ComInitWrapper.h"
#include "update/installer/InstallReporter.h"

namespace UpdateUtil {
class IPackagesInfoStorage;
}

/// Reads anew what is installed, and looks the package up.
bool IsInstalledNow(UpdateUtil::IPackagesInfoStorage& catalog, const UpdateServerLib::V3::PackageParsedName& package);

struct FailedInstallation {
    std::string fullName;
    /// In the words of the installer or the service; empty when they have told none.
    std::string reason;
};

/// Installs packages on the thread that makes it. Before each attempt it throws InterruptedException when the event is
/// set.
class InstallerChain {
public:
    InstallerChain(const VeskUpdateInstaller::Owner& owner, HANDLE stopEvent);

    /// In this order. Returns the first that cannot be installed, after which it tries no other.
    std::optional<FailedInstallation> InstallAll(const std::vector<std::string>& fullNames,
                                                 InstallReporter& reporter) const;

private:
    /// By the first installer after which the catalogue has the package. The reason of a failure is the first that any
    /// of them gives: the later ones have fewer rights.
    bool InstallPackage(const UpdateServerLib::V3::PackageParsedName& package, std::string& reason) const;

    const ComInitWrapper m_com{COINIT_APARTMENTTHREADED};
    UpdateUtil::IPackagesInfoStorage& m_catalog;
    const HANDLE m_stopEvent;
    const PackageInstallers m_installers;
};
