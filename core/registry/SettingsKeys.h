#pragma once

#include "core/registry/RegistryWrite.h"

#include <memory>

// The program's own keys, "Software\Kestra\Vesk\" and a section. They throw as the constructors do.

namespace VeskCommon {

constexpr const wchar_t* kCommonSection = L"Common";

std::shared_ptr<RegistryRead> OpenSettingsKeyRead(const std::wstring& section = kCommonSection);
std::shared_ptr<RegistryWrite> OpenSettingsKeyWrite(const std::wstring& section = kCommonSection);

/// The machine's common section, which is created first if it is missing and the user may do that.
std::shared_ptr<RegistryRead> OpenMachineSettingsKeyRead();

} // namespace VeskCommon
