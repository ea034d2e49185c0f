#pragma once

#include "platform/settings/Hive.h"

namespace Platform {

/// The values of a key of HKEY_CLASSES_ROOT that the desktop's own handlers stand for; nothing when there is no such
/// handler, or its program cannot be run. The keys are
///   SCHEME\shell\open\command          for "http", "https", "mailto", "callto" and "skype"; the default value is the
///                                      program's full path in double quotes, then "%1"
///   MIME\Database\Content Type\TYPE    without values; a handler of "skype:" counts for "application/x-skype"
std::optional<std::vector<RegistryValue>> DesktopHandlerKey(const KeyPath& key);

} // namespace Platform
