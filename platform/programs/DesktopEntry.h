#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Platform {

/// The text of a ".desktop" file for a program. The command's first part is the program, with or without ".exe"; the
/// desktop ignores the entry while there is no such program. Texts are UTF-8.
std::string DesktopEntryText(const std::string& name, std::vector<std::string> command,
                             const std::vector<std::pair<const char*, std::string>>& moreKeys = {});

} // namespace Platform
