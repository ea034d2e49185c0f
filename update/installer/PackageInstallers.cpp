#include "update/installer/PackageInstallers.h"

#include "update/installer/ExternalInstaller.h"
#include "update/installer/InternalInstaller.h"

using UpdateServerLib::V3::PackageParsedName;

PackageInstallers MakePackageInstallers() {
    return {ExternalInstaller::Install,
            [](const PackageParsedName& package) { return InternalInstaller::Install(package, /*quiet*/ true); }};
}

InstallationAttempt InstallPackageManually(const PackageParsedName& package) {
    return InternalInstaller::Install(package, /*quiet*/ false);
}
