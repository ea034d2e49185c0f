#pragma once

#include "update/packages/PackageParsedName.h"

/// Starts the installer with the user's own rights.
class InternalInstaller {
public:
    /// Only for a package that matches its sign file; false for any other. True says nothing of the installer's result,
    /// nor that it could be started. Never throws.
    static bool Install(const UpdateServerLib::V3::PackageParsedName& package, bool quiet);

    /// Returns when the installer has ended, and also when it could not be started. It asks and shows nothing when
    /// quiet.
    static void RunMsiexec(const std::wstring& packagePath, const std::wstring& logPath, bool quiet);
};
