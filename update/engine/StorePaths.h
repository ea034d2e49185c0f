#pragma once

#include "update/packages/PackageParsedName.h"
#include "update/settings/UpdateRoot.h"

#include <cstdint>

// Every path of the package store (update/README.md). A folder's path ends with a separator, and asking for it, or for
// a file in it, makes the folder if the user may do that. They throw only when a file lies in the folder's place.

namespace UpdateUtil {

constexpr wchar_t kInfoSuffix[] = L".info";
constexpr wchar_t kSignSuffix[] = L".sign";
constexpr wchar_t kPartSuffix[] = L".part";
constexpr wchar_t kDeltaSuffix[] = L".delta";
constexpr wchar_t kMsizSuffix[] = L".msiz";
constexpr wchar_t kMsiSuffix[] = L".msi";

/// Makes those of the user's folders that are missing. Throws only Tesvil::disk_full_exception.
void MakeStoreFolders();

std::wstring GetTempDir();
std::wstring GetLogDir();
std::wstring GetRepositoryDir();
std::wstring GetInfoDir();
std::wstring GetSignDir();

// These two are always the machine's, and only the installer writes there: the marks, and the packages that it keeps.
std::wstring GetInstalledDir();
std::wstring GetInstallDir();

/// The full name of the whole package; of a delta, that of the package to which it leads.
std::wstring MakePackageBaseName(const UpdateServerLib::V3::PackageParsedName& package);
/// What is downloaded: the ".msiz" or the ".delta" file.
std::wstring GetPackageFileName(const UpdateServerLib::V3::PackageParsedName& package);

std::wstring GetTempPackageFilePath(const UpdateServerLib::V3::PackageParsedName& package);
std::wstring GetPartFilePath(const UpdateServerLib::V3::PackageParsedName& package);
std::wstring GetTempMsiPath(const UpdateServerLib::V3::PackageParsedName& package);
std::wstring GetPackageLogPath(const UpdateServerLib::V3::PackageParsedName& package);
std::wstring GetSignFilePath(const UpdateServerLib::V3::PackageParsedName& package);
/// For installed packages that the user wants kept: the folder of the settings, and that for who can't write there.
std::vector<std::wstring> GetKeptPackagesDirs();
std::wstring GetDownloadsLogPath();

std::uint32_t GetFileSizeOrZero(const std::wstring& path);

} // namespace UpdateUtil
