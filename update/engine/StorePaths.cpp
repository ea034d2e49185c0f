#include "update/engine/StorePaths.h"

#include "core/file/FileWrite.h"
#include "core/fs/Operations.h"
#include "core/text/Conversion.h"
#include "platform/files/ShellFolders.h"
#include "stat/files/CommonAppDataDir.h"
#include "update/packages/files/FileHelpers.h"
#include "update/settings/UpdateSettings.h"

namespace UpdateUtil {

using UpdateServerLib::V3::PackageParsedName;

namespace {

std::wstring Created(const std::wstring& folder) {
    // The second try is for its exception, and is made only when a file is in the way.
    if (!CreateDirectoryRecursive(folder) && PathFileExistsW(folder.substr(0, folder.size() - 1).c_str()))
        Tesvil::fs::create_directories({folder, Tesvil::fs::NoNameCheck});
    return folder;
}

std::wstring GetMachineRootDir() {
    return AnsiToWide((Platform::MachineDataFolder() / "").native()) + kUpdateRootFolder;
}

} // namespace

void MakeStoreFolders() try {
    for (const std::wstring& folder : {GetTempDir(), GetLogDir(), GetInfoDir(), GetSignDir()})
        Tesvil::fs::create_directories({folder, Tesvil::fs::NoNameCheck});
} catch (const Tesvil::fs::filesystem_error& error) {
    if (error.kind() == Tesvil::fs::error_kind::out_of_space)
        throw Tesvil::disk_full_exception(error.what());
}

std::wstring GetTempDir() {
    return Created(GetUpdateRootDir() + L"Temp/");
}

std::wstring GetLogDir() {
    return Created(GetUpdateRootDir() + L"Log/");
}

std::wstring GetRepositoryDir() {
    return Created(GetUpdateRootDir() + L"Repository/");
}

std::wstring GetInfoDir() {
    return Created(GetRepositoryDir() + L"Info/");
}

std::wstring GetSignDir() {
    return Created(GetRepositoryDir() + L"Sign/");
}

std::wstring GetInstalledDir() {
    return Created(GetMachineRootDir() + L"Installed/");
}

std::wstring GetInstallDir() {
    return Created(GetMachineRootDir() + L"Repository/Install/");
}

std::wstring MakePackageBaseName(const PackageParsedName& package) {
    return PackageParsedName(package.name, package.description, package.version).GetFullNameW();
}

std::wstring GetPackageFileName(const PackageParsedName& package) {
    return package.GetFullNameW() + (package.isDelta ? kDeltaSuffix : kMsizSuffix);
}

std::wstring GetTempPackageFilePath(const PackageParsedName& package) {
    return GetTempDir() + GetPackageFileName(package);
}

std::wstring GetPartFilePath(const PackageParsedName& package) {
    return GetTempPackageFilePath(package) + kPartSuffix;
}

std::wstring GetTempMsiPath(const PackageParsedName& package) {
    return GetTempDir() + MakePackageBaseName(package) + kMsiSuffix;
}

std::wstring GetPackageLogPath(const PackageParsedName& package) {
    return GetLogDir() + MakePackageBaseName(package) + L".log";
}

std::wstring GetSignFilePath(const PackageParsedName& package) {
    return GetSignDir() + MakePackageBaseName(package) + kSignSuffix;
}

std::vector<std::wstring> GetKeptPackagesDirs() {
    std::wstring folder = RegistryHelper::GetPackagesSaveDir();
    if (!folder.empty() && !folder.ends_with(L'/') && !folder.ends_with(L'\\'))
        folder += L'/';
    return {folder, GetUpdateRootDir() + L"Kept/"};
}

std::wstring GetDownloadsLogPath() {
    return GetLogDir() + L"downloads_log.txt";
}

std::uint32_t GetFileSizeOrZero(const std::wstring& path) try {
    return GetFileSizeOrThrowW(path);
} catch (const std::exception&) {
    return 0;
}

} // namespace UpdateUtil
