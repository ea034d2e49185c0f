#include "installer/Places.h"

#include "installer/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "update/engine/StorePaths.h"
#include "update/settings/UpdateSettings.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>

namespace Installer {

namespace fs = std::filesystem;

namespace {

/// Without the final separator.
fs::path Native(const std::wstring& folder) {
    const fs::path path = Platform::NativePath(folder);
    return path.has_filename() ? path : path.parent_path();
}

} // namespace

fs::path ProgramFolder() {
    const std::wstring installed = UpdateUtil::RegistryHelper::GetProgramFolder();
    if (!installed.empty())
        return Native(installed);
    return Native(Platform::AskText([](DWORD size, wchar_t* path) { return GetModuleFileNameW(nullptr, path, size); }))
        .parent_path();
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
    const fs::path path = MarksFolder().parent_path() / "installer.lock";
    m_file = open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
    if (m_file < 0 || TEMP_FAILURE_RETRY(flock(m_file, LOCK_EX)) != 0)
        ThrowErrno(path);
}

InstallerLock::~InstallerLock() {
    close(m_file);
}

} // namespace Installer
