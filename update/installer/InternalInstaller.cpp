#include "update/installer/InternalInstaller.h"

#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "platform/system/FileInformation.h"
#include "platform/system/Files.h"
#include "update/engine/StorePaths.h"
#include "update/installer/Msiexec.h"
#include "update/packages/PublicKey.h"
#include "update/packages/SignFileInfo.h"

using UpdateServerLib::SignFileInfo;

namespace {

using ErrorLog = VeskLog::Log<VeskLog::lvl::ERROR>;
constexpr const wchar_t* kLogChannel = L"InternalInstaller";

bool IsReadable(const std::wstring& path) {
    const Tesvil::unique_handle file(
        CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, 0, nullptr));
    if (file.get() != INVALID_HANDLE_VALUE)
        return true;
    ErrorLog(kLogChannel) << "Can't access to file: " << path;
    return false;
}

} // namespace

bool InternalInstaller::Install(const UpdateServerLib::V3::PackageParsedName& package, bool quiet) try {
    const std::wstring packagePath = UpdateUtil::GetTempMsiPath(package);
    const std::wstring signPath = UpdateUtil::GetSignFilePath(package);
    if (!IsReadable(packagePath) || !IsReadable(signPath))
        return false;

    if (!SignFileInfo::Load(signPath, UpdateServerLib::PackagePublicKey()).VerifyDataFile(packagePath)) {
        ErrorLog(kLogChannel) << "Invalid file sign: " << packagePath;
        return false;
    }
    const std::wstring log = UpdateUtil::GetPackageLogPath(package);
    // It may tell why the service has failed just now.
    MoveFileExW(log.c_str(), (log + L".old").c_str(), MOVEFILE_REPLACE_EXISTING);
    RunMsiexec(packagePath, log, quiet);
    return true;
} catch (const std::exception&) {
    return false;
}

void InternalInstaller::RunMsiexec(const std::wstring& packagePath, const std::wstring& logPath, bool quiet) {
    RunMsiexecWith(L"/i " + QuotedPath(packagePath) + L" /l*v " + QuotedPath(logPath) + (quiet ? L" /qn" : L""));
}
