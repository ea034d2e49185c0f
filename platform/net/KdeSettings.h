#pragma once

#include <map>
#include <string>

namespace Platform {

/// The texts in one group of a settings file, such as "kioslaverc", as KDE's own programs read them: those of the user
/// before those of the system, but for what the system's files have locked. Texts in other languages are left out.
std::map<std::string, std::string> ReadKdeGroup(const std::string& fileName, const std::string& group);

} // namespace Platform
