#pragma once

#include "update/packages/PackageParsedName.h"

#include <functional>
#include <vector>

/// Installs the ".msi" file that lies in the store's temporary folder. False when it surely has not; after true the
/// catalogue decides. It may throw.
using PackageInstaller = std::function<bool(const UpdateServerLib::V3::PackageParsedName&)>;
using PackageInstallers = std::vector<PackageInstaller>;

/// The ways to install without the user, in the order in which they are tried: by the installation service, and by
/// starting the installer. They are for the calling thread, which has initialised COM.
PackageInstallers MakePackageInstallers();

/// The installer asks the user, and shows the result.
bool InstallPackageManually(const UpdateServerLib::V3::PackageParsedName& package);
