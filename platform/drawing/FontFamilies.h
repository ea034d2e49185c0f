#pragma once

#include <string>
#include <vector>

namespace Platform {

/// The installed scalable fonts that have Russian letters, in alphabetical order.
std::vector<std::wstring> FontFamilies();

} // namespace Platform
