#include "plugins/layers/http/RegistryValues.h"

#include "platform/text/CodePages.h"

#include <cstring>

namespace LumoLayer {
namespace {

std::optional<std::string> ReadBytes(HKEY key, const wchar_t* name, DWORD wantedType) {
    DWORD type = 0, size = 0;
    if (RegQueryValueExW(key, name, nullptr, &type, nullptr, &size) != ERROR_SUCCESS || type != wantedType)
        return std::nullopt;
    std::string bytes(size, 0);
    if (RegQueryValueExW(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(bytes.data()), &size) != ERROR_SUCCESS)
        return std::nullopt;
    return bytes;
}

void WriteBytes(HKEY key, const wchar_t* name, DWORD type, const std::string& bytes) {
    RegSetValueExW(key, name, 0, type, reinterpret_cast<const BYTE*>(bytes.data()), static_cast<DWORD>(bytes.size()));
}

} // namespace

std::optional<int> ReadNumber(HKEY key, const wchar_t* name) {
    const auto bytes = ReadBytes(key, name, REG_DWORD);
    int number = 0;
    if (!bytes || bytes->size() != sizeof number)
        return std::nullopt;
    std::memcpy(&number, bytes->data(), sizeof number);
    return number;
}

std::optional<std::wstring> ReadText(HKEY key, const wchar_t* name) {
    const auto bytes = ReadBytes(key, name, REG_SZ);
    // The bytes include a terminator.
    return bytes ? std::optional<std::wstring>(Platform::FromUtf16Bytes(*bytes).c_str()) : std::nullopt;
}

void WriteNumber(HKEY key, const wchar_t* name, int number) {
    WriteBytes(key, name, REG_DWORD, {reinterpret_cast<const char*>(&number), sizeof number});
}

void WriteText(HKEY key, const wchar_t* name, const std::wstring& text) {
    WriteBytes(key, name, REG_SZ, Platform::ToUtf16Bytes(text + L'\0'));
}

} // namespace LumoLayer
