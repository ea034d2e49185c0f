#pragma once

#include <string>

namespace UpdateUtil {

/// What holds the statistics and the package store: the machine's data folder, or the user's when this user cannot
/// write there. It is chosen once for a process, and ends with a separator.
const std::wstring& GetCommonAppDataDir();

/// The package store's place in such a folder.
constexpr const wchar_t* kUpdateRootFolder = L"Velm/VelmUpdate/";

} // namespace UpdateUtil
