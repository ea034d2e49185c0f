#include "core/fs/Operations.h"
#include "core/log/Log.h"
#include "platform/files/FileDraft.h"
#include "platform/files/FileInformation.h"
#include "platform/files/Files.h"
#include "platform/files/Paths.h"
#include "platform/system/Errors.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/PackageFilesStorage.h"
#include "update/packages/files/FileHelpers.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

using UpdateServerLib::V3::PackageParsedName;

namespace {

constexpr wchar_t kInstalledChannel[] = L"PackageInstallCompleted";

template <VeskLog::lvl Level>
void LogMove(const char* outcome, const std::wstring& source, const std::wstring& target) {
    VeskLog::Log<Level>(kInstalledChannel) << outcome << L'"' << source << L"\" to \"" << target;
}

bool CopyToNew(const std::wstring& source, const std::wstring& target) {
    if (FileExists(target))
        return false;
    Platform::FileDraft draft(target);
    std::error_code failure;
    copy_file(std::filesystem::path(Platform::NativePath(source)), Platform::NativePath(draft.Path()),
              std::filesystem::copy_options::overwrite_existing, failure);
    return !failure && draft.Commit();
}

/// Also onto another file system. Never replaces a file.
bool MoveToNew(const std::wstring& source, const std::wstring& target) {
    if (MoveFileExW(source.c_str(), target.c_str(), 0))
        return true;
    return GetLastError() == ERROR_NOT_SAME_DEVICE && CopyToNew(source, target) && DeleteFileW(source.c_str());
}

/// False when the folder can't take it.
bool KeepIn(const std::wstring& folder, const std::wstring& source, const PackageParsedName& package) try {
    CreateDirectoryRecursive(folder);
    const std::wstring target = folder + MakePackageBaseName(package);
    const bool isMoved = MoveToNew(source, target + kMsiSuffix);
    isMoved ? LogMove<VeskLog::INFO>("Moved ", source, target)
            : LogMove<VeskLog::ERROR>("Failed move ", source, target);
    // Without it nobody could install the package by hand.
    CopyToNew(GetSignFilePath(package), target + kSignSuffix);
    return FileExists(target + kMsiSuffix);
} catch (const std::exception&) {
    return false;
}

void DeleteInstalledFile(const std::wstring& path) {
    if (!FileExists(path))
        return;
    if (DeleteFileW(path.c_str()))
        VeskLog::Log<VeskLog::INFO>(kInstalledChannel) << L"Deleted \"" << path << L'"';
    else
        VeskLog::Log<VeskLog::ERROR>(kInstalledChannel) << L"Failed delete \"" << path << L'"';
}

} // namespace

void PackageFilesStorage::PutAwayInstalled(const PackageParsedName& package) {
    const std::wstring path = GetTempMsiPath(package);
    if (RegistryHelper::GetStorePackages())
        std::ranges::any_of(GetKeptPackagesDirs(), [&](auto& folder) { return KeepIn(folder, path, package); });
    DeleteInstalledFile(path);
}

} // namespace UpdateUtil
