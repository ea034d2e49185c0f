#include "update/installer/ExternalInstaller.h"

#include "core/log/Log.h"
#include "platform/objects/Bstr.h"
#include "platform/objects/ComError.h"
#include "update/engine/StorePaths.h"

ExternalInstaller::ExternalInstaller() : m_service(CreateServiceInstaller()) {}

bool ExternalInstaller::Install(const UpdateServerLib::V3::PackageParsedName& package) const try {
    if (!m_service)
        return false;
    ThrowIfFailed(m_service->InstallPackage(Bstr(UpdateUtil::GetTempMsiPath(package)).Get(),
                                            Bstr(UpdateUtil::GetSignFilePath(package)).Get(),
                                            Bstr(UpdateUtil::GetPackageLogPath(package)).Get()));
    return true;
} catch (const std::exception&) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"ExternalInstaller") << "External installer failed: " << package.GetFullName();
    return false;
}
