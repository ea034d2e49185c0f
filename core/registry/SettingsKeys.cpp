#include "core/registry/SettingsKeys.h"

#include "core/log/Log.h"

namespace VeskCommon {
namespace {

std::wstring PathOf(const std::wstring& section) {
    return L"Software\\Kestra\\Vesk\\" + section;
}

void TryToCreateMachineKey(const std::wstring& path) {
    constexpr const wchar_t* kCategory = L"CreateRegKeyVeskCommonLocalMachine";
    try {
        const RegistryWrite created(HKEY_LOCAL_MACHINE, path);
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::ERROR>(kCategory) << "Create failed: " << error.what();
    } catch (...) {
        VeskLog::Log<VeskLog::ERROR>(kCategory) << "Unexpected exception";
    }
}

} // namespace

std::shared_ptr<RegistryRead> OpenSettingsKeyRead(const std::wstring& section) {
    return std::make_shared<RegistryRead>(HKEY_CURRENT_USER, PathOf(section));
}

std::shared_ptr<RegistryWrite> OpenSettingsKeyWrite(const std::wstring& section) {
    return std::make_shared<RegistryWrite>(HKEY_CURRENT_USER, PathOf(section));
}

std::shared_ptr<RegistryRead> OpenMachineSettingsKeyRead() {
    const std::wstring path = PathOf(kCommonSection);
    try {
        return std::make_shared<RegistryRead>(HKEY_LOCAL_MACHINE, path);
    } catch (const std::exception&) {
        TryToCreateMachineKey(path);
    }
    return std::make_shared<RegistryRead>(HKEY_LOCAL_MACHINE, path);
}

} // namespace VeskCommon
