#pragma once

#include <string_view>

namespace UpdateServerLib {

/// Whether a name or a version from a server may become a part of a path. One that may not is logged.
bool AcceptName(std::string_view text);

} // namespace UpdateServerLib
