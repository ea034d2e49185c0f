#pragma once

#include "update/packages/PackageParsedName.h"

#include <functional>
#include <vector>

/// How an attempt to install a package has ended.
struct InstallationAttempt {
    /// False when the package surely has not been installed; after true the catalogue decides.
    bool hasRun = false;
    /// What the service or the installer says of a failure; nothing when they are silent.
    std::string failure;
};

/// Installs the ".msi" file that lies in the store's temporary folder. It may throw.
using PackageInstaller = std::function<InstallationAttempt(const UpdateServerLib::V3::PackageParsedName&)>;
using PackageInstallers = std::vector<PackageInstaller>;

/// The ways to install without the user, in the order in which they are tried: by the installation service, and by
/// starting the installer. They are for the calling thread, which has initialised COM.
PackageInstallers MakePackageInstallers();

/// The installer asks the user, and shows the result.
InstallationAttempt InstallPackageManually(const UpdateServerLib::V3::PackageParsedName& package);
