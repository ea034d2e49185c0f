#pragma once

#include <string>

namespace Stat {

std::string Gzip(std::string_view bytes);

} // namespace Stat
