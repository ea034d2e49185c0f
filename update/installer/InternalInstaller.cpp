#include "update/installer/InternalInstaller.h"

#include "core/file/UniqueHandle.h"
#include "core/log/Log.h"
#include "platform/files/Files.h"
#include "update/engine/StorePaths.h"
#include "update/installer/InstallationLog.h"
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

InstallationAttempt InternalInstaller::Install(const UpdateServerLib::V3::PackageParsedName& package, bool quiet) try {
    const std::wstring packagePath = UpdateUtil::GetTempMsiPath(package);
    const std::wstring signPath = UpdateUtil::GetSignFilePath(package);
    if (!IsReadable(packagePath) || !IsReadable(signPath))
        return {};

    if (!SignFileInfo::Load(signPath, UpdateServerLib::PackagePublicKey()).VerifyDataFile(packagePath)) {
        ErrorLog(kLogChannel) << "Invalid file sign: " << packagePath;
        return {.failure = "bad package: it does not match its sign file"};
    }
    const std::wstring logPath = UpdateUtil::GetPackageLogPath(package);
    const InstallationLog log(logPath);
    RunMsiexec(packagePath, logPath, quiet);
    return {.hasRun = true, .failure = log.FindFailure()};
} catch (const std::exception& error) {
    return {.failure = error.what()};
}

void InternalInstaller::RunMsiexec(const std::wstring& packagePath, const std::wstring& logPath, bool quiet) {
    RunMsiexecWith(L"/i " + QuotedPath(packagePath) + L" /l*v " + QuotedPath(logPath) + (quiet ? L" /qn" : L""));
}
