#include "api/host/server/CRegChkObject.h"

namespace ATLEx {

bool CRegChkObject::StringCheck(std::wstring_view script) const try {
    return std::ranges::all_of(Parse(script), [](const Root& root) { return HoldsKey(root.handle, root.contents); });
} catch (const _com_error&) {
    return false;
}

bool CRegChkObject::HoldsKey(HKEY parent, const Key& key) {
    const bool isWanted = key.mark != Key::Mark::Delete;
    HKEY handle = nullptr;
    if (RegOpenKeyExW(parent, key.name.c_str(), 0, KEY_READ, &handle) != ERROR_SUCCESS)
        return !isWanted;

    const std::unique_ptr<KeyHandle, LSTATUS (*)(HKEY)> open(handle, RegCloseKey);
    return isWanted && std::ranges::all_of(key.values, [&](const Value& value) { return HoldsValue(handle, value); }) &&
           std::ranges::all_of(key.keys, [&](const Key& below) { return HoldsKey(handle, below); });
}

bool CRegChkObject::HoldsValue(HKEY key, const Value& value) {
    std::string data(value.data.size(), 0);
    DWORD size = static_cast<DWORD>(data.size());
    DWORD type = 0;
    const LSTATUS status =
        RegQueryValueExW(key, value.name.c_str(), nullptr, &type, reinterpret_cast<BYTE*>(data.data()), &size);
    return status == ERROR_SUCCESS && type == value.type && size == data.size() && data == value.data;
}

} // namespace ATLEx
