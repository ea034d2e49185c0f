#include "installer/Places.h"

#include "platform/files/Paths.h"
#include "platform/files/ShellFolders.h"
#include "platform/programs/Libraries.h"
#include "update/engine/StorePaths.h"
#include "update/packages/files/PlainFiles.h"
#include "update/settings/UpdateSettings.h"

#include <cerrno>
#include <fcntl.h>
#include <iostream>
#include <sys/file.h>
#include <sys/stat.h>

namespace Installer {

namespace fs = std::filesystem;
using namespace UpdateServerLib;

namespace {

/// Without the final separator.
fs::path Native(const std::wstring& folder) {
    const fs::path path = Platform::NativePath(folder);
    return path.has_filename() ? path : path.parent_path();
}

/// Opens and locks it.
int LockFile(const fs::path& path) {
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
    if (file >= 0 && flock(file, LOCK_EX | LOCK_NB) == 0)
        return file;
    if (file >= 0)
        std::cerr << "Waiting for another installation to end\n";
    if (file < 0 || TEMP_FAILURE_RETRY(flock(file, LOCK_EX)) != 0)
        ThrowErrno(path);
    return file;
}

bool IsDeleted(int file) {
    struct stat status {};
    return fstat(file, &status) == 0 && status.st_nlink == 0;
}

} // namespace

fs::path ProgramFolder() {
    const std::wstring installed = UpdateUtil::RegistryHelper::GetProgramFolder();
    if (!installed.empty())
        return Native(installed);
    return InstallerFile().parent_path();
}

std::set<fs::path> FoldersToRemove() {
    std::set<fs::path> folders{Platform::SystemRoot() / "opt/vesk"};
    if (const fs::path told = Native(UpdateUtil::RegistryHelper::GetProgramFolder()); !told.empty())
        folders.insert(told);
    return folders;
}

fs::path InstallerFile() {
    return Native(Platform::AskText([](DWORD size, wchar_t* path) { return GetModuleFileNameW(nullptr, path, size); }));
}

fs::path MarksFolder() {
    return Native(UpdateUtil::GetInstalledDir());
}

fs::path KeptPackagesFolder() {
    return Native(UpdateUtil::GetInstallDir());
}

bool MayInstall() {
    for (const fs::path& folder : {ProgramFolder(), MarksFolder(), KeptPackagesFolder()})
        if (faccessat(AT_FDCWD, folder.c_str(), W_OK, AT_EACCESS) != 0)
            return false;
    return true;
}

InstallerLock::InstallerLock() {
    const auto lock = [] { return LockFile(MarksFolder().parent_path() / "installer.lock"); };
    // The installer that it has waited for may have removed everything, and the next one locks a new file.
    for (m_file = lock(); IsDeleted(m_file); m_file = lock())
        close(m_file);
}

InstallerLock::~InstallerLock() {
    close(m_file);
}

} // namespace Installer
