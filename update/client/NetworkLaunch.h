#pragma once

#include <string>

/// Whether the program was started from another machine, and is not installed on this one.
bool IsNetworkLaunch();

/// Whether a network file system holds the file.
bool IsNetworkPath(const std::wstring& path);

/// Whether this machine's settings say where the program is installed. It is logged when they don't.
bool IsLocalInstallation();
