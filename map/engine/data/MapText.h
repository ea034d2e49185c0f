#pragma once

#include <string>
#include <string_view>

// Every single-byte text of the map data is in code page 1251.
namespace jqMap {

std::wstring FromMapText(std::string_view text);

/// A character that the code page lacks becomes '?'.
std::string ToMapText(std::wstring_view text);

/// How names of tables, fields and coders compare: the case of ASCII letters does not count.
bool SameMapName(std::string_view a, std::string_view b);

} // namespace jqMap
