#include "update/installer/RemoveOldUpdateCenter.h"

#include "core/registry/RegistryWrite.h"
#include "platform/files/Files.h"
#include "update/installer/Msiexec.h"
#include "update/settings/OldUpdateCentre.h"

namespace {

constexpr const wchar_t* kCentrePath = L"SOFTWARE\\Kestra\\VeskUpdateCenter";
constexpr const wchar_t* kRunPath = L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run";

/// Null when the machine has no such key, or the user may not change it.
std::shared_ptr<VeskCommon::RegistryWrite> OpenMachineKey(const wchar_t* path) try {
    const VeskCommon::RegistryRead existing(HKEY_LOCAL_MACHINE, path);
    return std::make_shared<VeskCommon::RegistryWrite>(HKEY_LOCAL_MACHINE, path);
} catch (const std::exception&) {
    return nullptr;
}

} // namespace

void RemoveOldUpdateCenter() {
    const auto centre = OpenMachineKey(kCentrePath);
    const std::wstring folder = centre ? centre->GetString(L"path", L"") : L"";

    for (const std::wstring& product : UpdateUtil::RegistryHelper::GetOldUpdateCentreProductCodes())
        RunMsiexecWith(L" /q /x " + product);

    if (!folder.empty()) {
        DeleteFileW((folder + L"\\VelmUpdate.state").c_str());
        RemoveDirectoryW(folder.c_str());
    }
    if (const auto run = OpenMachineKey(kRunPath))
        run->DeleteValue(L"velm update client UI");
}
