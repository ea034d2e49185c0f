#pragma once

#include "platform/Types.h"

#include <string>
#include <vector>

namespace jqMap {

/// A PNG file in one colour, except for a black pixel at the top left.
std::string LogoFile(SIZE size, COLORREF colour);
std::string LogoTable(const std::vector<std::string>& files);

} // namespace jqMap
