#pragma once

#include <string>
#include <string_view>

namespace UpdateServerLib::V3 {

enum class PackagePlatform { Win32, LinuxWine };

enum class PackageCategory { Hidden, Shell, City, Plugin, UpdateClient, None };

/// "win32" for an unknown number.
std::wstring PlatformName(PackagePlatform platform);

/// Empty for None and for an unknown number.
std::wstring CategoryName(PackageCategory category);
/// Case counts; None for an unknown name.
PackageCategory CategoryFromName(std::wstring_view name);

/// The same pair for the keys by which descriptions of format 2 name their categories.
std::wstring ComponentKey(PackageCategory category);
PackageCategory CategoryFromComponentKey(std::wstring_view key);

} // namespace UpdateServerLib::V3
