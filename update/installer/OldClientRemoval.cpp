#include "update/installer/OldClientRemoval.h"

#include "core/system/SystemHelpers.h"
#include "update/installer/ComInitWrapper.h"
#include "update/installer/RemoveOldUpdateCenter.h"
#include "update/service/ServiceInstaller.h"
#include "update/settings/OldUpdateCentre.h"
#include "update/settings/OldUpdateConfig.h"

using namespace UpdateUtil::RegistryHelper;
using VeskInstallServiceLib::IVeskServiceInstaller;

namespace {

void KeepOptionsAndRemove() {
    const ComInitWrapper com(COINIT_MULTITHREADED);
    const ComPtr<IVeskServiceInstaller> service = CreateServiceInstaller();
    const auto isDoneByService = [&](auto method) { return service && SUCCEEDED((service.Get()->*method)()); };

    // The options go with the client, so they come first.
    if (!isDoneByService(&IVeskServiceInstaller::SaveExternalClientSettings))
        ImportOldUpdateClientOptions();
    if (IsOldUpdateCentreInstalled() && !isDoneByService(&IVeskServiceInstaller::UnInstallExternalClient))
        RemoveOldUpdateCenter();
}

} // namespace

bool OldClientRemoval::IsNeeded() {
    return FindOldUpdateClientPath() || IsOldUpdateCentreInstalled();
}

OldClientRemoval::OldClientRemoval(std::function<void()> onEnd)
    : m_onEnd(std::move(onEnd)), m_thread([this] { Run(); }, [this](const std::string&) { m_isRunning = false; }) {
    m_thread.Start();
}

void OldClientRemoval::Run() {
    try {
        KeepOptionsAndRemove();
    } catch (const std::exception&) {
        // The next start tries again.
    }
    m_isRunning = false;
    m_onEnd();
}
