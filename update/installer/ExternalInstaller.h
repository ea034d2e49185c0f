#pragma once

#include "update/installer/PackageInstallers.h"

/// Has the installation service install packages. For threads that have initialised COM.
class ExternalInstaller {
public:
    /// Waits for the end of the installation. It has run when the service has accepted the package and its installer
    /// has ended, whatever its result.
    static InstallationAttempt Install(const UpdateServerLib::V3::PackageParsedName& package);
};
