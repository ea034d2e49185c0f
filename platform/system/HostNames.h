#pragma once

#include <optional>
#include <string>

namespace Platform {

/// The name that the host's first network address has; nothing when either look-up fails. It may take seconds.
std::optional<std::string> ReverseLookUp(const std::string& host);

} // namespace Platform
