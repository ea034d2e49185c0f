#include "update/settings/store/Keys.h"

#include "core/registry/RegistryWrite.h"

namespace UpdateUtil::RegistryHelper {

bool Key::Exists() const try {
    const VeskCommon::RegistryRead opened(hive, path);
    return true;
} catch (const std::exception&) {
    return false;
}

std::optional<std::wstring> Key::Read(const std::wstring& name) const try {
    return VeskCommon::RegistryRead(hive, path).GetString(name);
} catch (const std::exception&) {
    return std::nullopt;
}

void Key::Write(const std::wstring& name, const std::wstring& text) const try {
    VeskCommon::RegistryWrite(hive, path).SetString(name, text);
} catch (const std::exception&) {
    // The readers have their defaults.
}

} // namespace UpdateUtil::RegistryHelper
