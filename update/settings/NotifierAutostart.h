#pragma once

#include <string>

// The machine's entry that starts the tray notifier at log-on. Nothing here throws.

namespace UpdateUtil::RegistryHelper {

/// What the entry must hold; empty when the program is not installed.
std::wstring GetTrayNotifierCommandLine();

bool IsTrayNotifierAutostartRegistered();

/// Writes or deletes the entry. False when it could not be written, as for a user who may not.
bool RegisterTrayNotifierAutostart(bool enable);

} // namespace UpdateUtil::RegistryHelper
