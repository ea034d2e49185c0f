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

/// Below it lie the folders where the system looks for what programs offer, such as "etc/xdg/autostart". When the
/// environment names DIR/var/lib as the machine's folder, it is DIR; for any other such folder, that one itself.
std::filesystem::path SystemRoot();

} // namespace Platform
