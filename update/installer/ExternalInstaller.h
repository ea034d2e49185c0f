#pragma once

#include "update/installer/PackageInstallers.h"
#include "update/service/ServiceInstaller.h"

/// Has packages installed by the installation service, which runs as long as this object exists. For one thread, which
/// has initialised COM.
class ExternalInstaller {
public:
    ExternalInstaller();

    /// Waits for the end of the installation. It has run when the service has accepted the package and its installer
    /// has ended, whatever its result.
    InstallationAttempt Install(const UpdateServerLib::V3::PackageParsedName& package) const;

private:
    /// Null without the service.
    const ComPtr<VeskInstallServiceLib::IVeskServiceInstaller> m_service;
};
