#include "update/installer/ExternalInstaller.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/objects/Bstr.h"
#include "platform/objects/ErrorInfo.h"
#include "update/engine/StorePaths.h"
#include "update/engine/store/FilesForRoot.h"
#include "update/installer/InstallationLog.h"
#include "update/service/ServiceInstaller.h"

using UpdateServerLib::V3::PackageParsedName;

namespace {

/// E_NOINTERFACE without the service.
HRESULT CallService(const PackageParsedName& package) {
    const auto service = CreateServiceInstaller();
    SetErrorInfo(0, nullptr);
    if (!service)
        return E_NOINTERFACE;
    const UpdateUtil::FilesForRoot files(UpdateUtil::GetTempMsiPath(package), UpdateUtil::GetSignFilePath(package),
                                         UpdateUtil::GetPackageLogPath(package));
    return service->InstallPackage(Bstr(files.package).Get(), Bstr(files.sign).Get(), Bstr(files.log).Get());
}

} // namespace

InstallationAttempt ExternalInstaller::Install(const PackageParsedName& package) try {
    const InstallationLog log(UpdateUtil::GetPackageLogPath(package));
    HRESULT result = CallService(package);
    if (result == RPC_E_DISCONNECTED) // a new one has replaced it
        result = CallService(package);
    if (result == E_NOINTERFACE)
        return {};
    if (SUCCEEDED(result))
        return {.hasRun = true, .failure = log.FindFailure()};

    VeskLog::Log<VeskLog::lvl::ERROR>(L"ExternalInstaller") << "External installer failed: " << package.GetFullName();
    const std::string answer = WideToAnsi(Platform::TakeErrorDescription());
    log.AddFailure(answer);
    return {.failure = answer};
} catch (const std::exception& error) {
    return {.failure = error.what()};
}
