#pragma once

#include "platform/settings/Hive.h"

namespace Platform {

/// The desktop starts at log-on what the machine's key "Software\Microsoft\Windows\CurrentVersion\Run" lists: each of
/// its text values, a command line, has an entry in /etc/xdg/autostart. These two keep the entry in step with a value
/// that is about to be set or deleted, and do nothing for any other key. They throw RegistryFailure.
void WriteAutostartEntry(const KeyPath& machineKey, const RegistryValue& value);
void DeleteAutostartEntry(const KeyPath& machineKey, std::wstring_view valueName);

/// Lists of what starts at log-on show the value's name, unless its entry is given a title. Does nothing without
/// rights. False when there is no entry.
bool NameAutostartEntry(std::wstring_view valueName, const std::string& title);

} // namespace Platform
