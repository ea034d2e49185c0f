#pragma once

#include <filesystem>
#include <set>

namespace Installer {

/// Where the program is installed: as the machine's settings tell it, or else where this installer lies.
std::filesystem::path ProgramFolder();

/// What a removal empties, if it is there: the folder of the settings, and where ./install puts the program. Never the
/// installer's own.
std::set<std::filesystem::path> FoldersToRemove();

/// The path of this installer, also when another one has replaced the file since.
std::filesystem::path InstallerFile();

// These make the folder when it is missing and this user may do that.

std::filesystem::path MarksFolder();
std::filesystem::path KeptPackagesFolder();

/// Whether this user may write to all three.
bool MayInstall();

/// Held by the one installer that is at work; the others wait for it. Who may not install can neither take nor block
/// it.
class InstallerLock {
public:
    InstallerLock();
    ~InstallerLock();
    InstallerLock(const InstallerLock&) = delete;
    InstallerLock& operator=(const InstallerLock&) = delete;

private:
    int m_file;
};

} // namespace Installer
