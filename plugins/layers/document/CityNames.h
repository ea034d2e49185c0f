#pragma once

#include <string>
#include <string_view>

namespace LumoLayer {

/// A city and its region share their layers: the name of the other one. An empty text for any other city.
std::wstring OtherNameOfCity(std::wstring_view cityName);

} // namespace LumoLayer
