#pragma once

#include "update/installer/PackageInstallers.h"

/// Starts the installer with the user's own rights.
class InternalInstaller {
public:
    /// Only for a package that matches its sign file. That it has run says nothing of the installer's result, nor that
    /// it could be started. Never throws.
    static InstallationAttempt Install(const UpdateServerLib::V3::PackageParsedName& package, bool quiet);

    /// Returns when the installer has ended, and also when it could not be started. It asks and shows nothing when
    /// quiet.
    static void RunMsiexec(const std::wstring& packagePath, const std::wstring& logPath, bool quiet);
};
