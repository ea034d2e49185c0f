#pragma once

#include <optional>
#include <string>

namespace Platform {

/// What the file "vesk/NAME" in the user's data folder holds, which only the user can read. Where there is none yet it
/// is made from `proposal`; processes that do this at once all get the same answer. Nothing when that fails.
std::optional<std::string> UserSecret(const std::string& name, const std::string& proposal);

} // namespace Platform
