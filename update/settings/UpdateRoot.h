#pragma once

#include <string>

namespace UpdateUtil {

/// The package store, below GetCommonAppDataDir. It ends with a separator, and is made when it is missing and the user
/// may do that.
std::wstring GetUpdateRootDir();

/// The list of packages that a server gave last.
std::wstring GetInfolistPath();

} // namespace UpdateUtil
