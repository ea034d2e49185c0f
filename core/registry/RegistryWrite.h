#pragma once

#include "core/registry/RegistryRead.h"

namespace VeskCommon {

/// One registry key open for reading and writing. Writes report the system's status and never throw.
class RegistryWrite : public RegistryRead {
public:
    /// Creates the key when it is missing. Throws std::runtime_error "can't create registry key".
    RegistryWrite(HKEY root, const std::wstring& path);

    LSTATUS SetDword(const std::wstring& name, DWORD value);
    LSTATUS SetQword(const std::wstring& name, std::uint64_t value);
    LSTATUS SetString(const std::wstring& name, const std::wstring& text);

    /// A missing value is no error.
    void DeleteValue(const std::wstring& name);

private:
    LSTATUS Set(const std::wstring& name, DWORD type, const void* data, std::size_t size);
};

} // namespace VeskCommon
