#pragma once

#include "platform/Results.h"

#include <filesystem>

constexpr int CSIDL_DESKTOPDIRECTORY = 0x10;
constexpr int CSIDL_APPDATA = 0x1A;
constexpr int CSIDL_COMMON_APPDATA = 0x23;

constexpr DWORD SHGFP_TYPE_CURRENT = 0;

/// Stores the folder's path in a buffer of MAX_PATH characters. The folder need not exist.
HRESULT SHGetFolderPathW(HWND owner, int folder, HANDLE token, DWORD flags, wchar_t* buffer);

namespace Platform {

/// The user's XDG configuration folder; empty for a user without a home.
std::filesystem::path UserDataFolder();

/// The user's XDG data folder, where the desktop looks for what programs offer; empty for a user without a home.
std::filesystem::path UserSharedFilesFolder();

/// A folder of the user's own for what lasts only while programs run: XDG_RUNTIME_DIR, or else the user's cache folder.
std::filesystem::path UserRuntimeFolder();

/// What all users share: the environment's VESK_MACHINE_FOLDER, or else /var/lib.
std::filesystem::path MachineDataFolder();

} // namespace Platform
