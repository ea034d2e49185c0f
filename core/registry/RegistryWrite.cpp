#include "core/registry/RegistryWrite.h"

#include "platform/text/CodePages.h"

#include <stdexcept>

namespace VeskCommon {
namespace {

HKEY CreateKey(HKEY root, const std::wstring& path) {
    HKEY key = nullptr;
    if (RegCreateKeyExW(root, path.c_str(), 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_READ | KEY_WRITE, nullptr, &key,
                        nullptr) != ERROR_SUCCESS)
        throw std::runtime_error("can't create registry key");
    return key;
}

} // namespace

RegistryWrite::RegistryWrite(HKEY root, const std::wstring& path) : RegistryRead(CreateKey(root, path)) {}

LSTATUS RegistryWrite::SetDword(const std::wstring& name, DWORD value) {
    return Set(name, REG_DWORD, &value, sizeof value);
}

LSTATUS RegistryWrite::SetQword(const std::wstring& name, std::uint64_t value) {
    return Set(name, REG_QWORD, &value, sizeof value);
}

LSTATUS RegistryWrite::SetString(const std::wstring& name, const std::wstring& text) {
    const std::string data = Platform::ToUtf16Bytes(text + L'\0');
    return Set(name, REG_SZ, data.data(), data.size());
}

void RegistryWrite::DeleteValue(const std::wstring& name) {
    RegDeleteValueW(Key(), name.c_str());
}

LSTATUS RegistryWrite::Set(const std::wstring& name, DWORD type, const void* data, std::size_t size) {
    return RegSetValueExW(Key(), name.c_str(), 0, type, static_cast<const BYTE*>(data), static_cast<DWORD>(size));
}

} // namespace VeskCommon
