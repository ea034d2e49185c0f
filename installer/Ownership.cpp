#include "installer/Ownership.h"

#include "core/Exceptions.h"
#include "platform/files/ShellFolders.h"
#include "platform/files/WholeSystem.h"
#include "update/packages/files/PlainFiles.h"

#include <sys/stat.h>
#include <unistd.h>

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

namespace {

void CheckOwner(const fs::path& path, bool isOnTheWay) {
    struct stat status {};
    if (lstat(path.c_str(), &status) != 0)
        ThrowErrno(path);
    const mode_t mode = status.st_mode;
    const bool mayWrite = (mode & S_IWOTH) != 0 || ((mode & S_IWGRP) != 0 && status.st_gid != 0);
    // In a folder like /tmp nobody can replace what is root's.
    const bool isHarmless = S_ISLNK(mode) || (isOnTheWay && (mode & S_ISVTX) != 0);
    if (status.st_uid != 0 || (mayWrite && !isHarmless))
        // To give it to root would not do: who has a file open for writing can go on.
        throw Tesvil::exception("not only root may change " + path.string() +
                                ", which programs of root would trust. Move it away.");
}

/// Each folder that leads there, and each link with its own way.
void CheckWay(const fs::path& path) {
    fs::path part;
    for (const fs::path& name : path) {
        part /= name;
        if (!fs::exists(part))
            return;
        CheckOwner(part, /*isOnTheWay*/ true);
        if (fs::is_symlink(part))
            CheckWay(part.parent_path() / fs::read_symlink(part));
    }
}

} // namespace

void CheckNothingLeadsOut() {
    const fs::path system = Platform::FolderOfSystem();
    if (system.empty())
        return;
    for (const char* place :
         {"opt/vesk", "var/lib/vesk", "var/lib/Velm/VelmUpdate/Installed", "var/lib/Velm/VelmUpdate/Repository/Install",
          "usr/local/bin", "usr/local/share/applications", "usr/local/share/icons/hicolor/64x64/apps",
          "usr/local/share/dbus-1/services", "usr/local/share/dbus-1/system-services", "etc/dbus-1/system.d",
          "etc/systemd/system", "etc/xdg/autostart"})
        if (!Platform::IsBelow(fs::weakly_canonical(system), fs::weakly_canonical(system / place)))
            throw Tesvil::exception("a link leads from " + (system / place).string() + " out of " + system.string());
}

void CheckOnlyRootMayChange(const fs::path& folder) {
    if (geteuid() != 0)
        return;
    // What lies around another root is not this system's.
    if (Platform::SystemRoot() == "/")
        CheckWay(folder);
    if (!fs::exists(folder))
        return;
    CheckOwner(fs::canonical(folder), /*isOnTheWay*/ false);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        CheckOwner(entry, /*isOnTheWay*/ false);
}

} // namespace Installer
