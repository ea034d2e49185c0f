#include "update/installer/ExternalInstaller.h"

#include "core/log/Log.h"
#include "core/text/Conversion.h"
#include "platform/objects/Bstr.h"
#include "platform/objects/ErrorInfo.h"
#include "update/engine/StorePaths.h"
#include "update/installer/InstallationLog.h"

ExternalInstaller::ExternalInstaller() : m_service(CreateServiceInstaller()) {}

InstallationAttempt ExternalInstaller::Install(const UpdateServerLib::V3::PackageParsedName& package) const try {
    if (!m_service)
        return {};
    const std::wstring logPath = UpdateUtil::GetPackageLogPath(package);
    const InstallationLog log(logPath);
    SetErrorInfo(0, nullptr);
    const HRESULT result =
        m_service->InstallPackage(Bstr(UpdateUtil::GetTempMsiPath(package)).Get(),
                                  Bstr(UpdateUtil::GetSignFilePath(package)).Get(), Bstr(logPath).Get());
    if (SUCCEEDED(result))
        return {.hasRun = true, .failure = log.FindFailure()};

    VeskLog::Log<VeskLog::lvl::ERROR>(L"ExternalInstaller") << "External installer failed: " << package.GetFullName();
    const std::string answer = WideToAnsi(Platform::TakeErrorDescription());
    log.AddFailure(answer);
    return {.failure = answer};
} catch (const std::exception& error) {
    return {.failure = error.what()};
}
