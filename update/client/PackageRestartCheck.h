#pragma once

#include "update/installer/VeskUpdateInstaller.h"

/// For the cities and plug-ins of this program. The snapshot is from before the installation.
std::unique_ptr<IPackageRestartCheck> MakePackageRestartCheck(const UpdateServerLib::V3::PackageParsedName& package,
                                                              const UpdateUtil::InfoFilesSnapshot& snapshot);
