#pragma once

#include "core/Exceptions.h"
#include "update/packages/PackageInfo.h"

#include <filesystem>
#include <functional>

namespace Installer {

/// Takes each step as it begins, for the log.
using Report = std::function<void(const std::string&)>;

/// The signed description of the package. Throws unless its signature is right, and it names the package that the
/// file's name does.
UpdateServerLib::V3::PackageInfo ReadMark(const std::filesystem::path& package);

/// Beside the package; or, when that lies in a package store, where the store has it. Throws when there is none.
std::filesystem::path FindSignFile(const std::filesystem::path& package);

/// What installing a package below the installed version throws.
class NewerIsInstalled : public Tesvil::exception {
public:
    using Tesvil::exception::exception;
};

/// Installs the package into the program folder, if its sign file states its digest; failures throw. The files that it
/// replaces stay as they are for who has them open. All that can fill the disk comes before the first of them is
/// replaced. The mark is written last: until then the package is not installed, and repeating the installation finishes
/// it, also after a crash. Only when forced does it replace another package of the same version, which may be newer.
void InstallPackage(const std::filesystem::path& package, const Report& report, bool isForced = false);

/// Deletes all files of all installed packages, and the package store.
void RemovePackages(const Report& report);

} // namespace Installer
