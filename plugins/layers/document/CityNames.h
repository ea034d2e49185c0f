#pragma once

#include <string>
#include <string_view>

namespace LumoLayer {

/// A city and its region share their layers: the name of the other one. An empty text for any other city.
std::wstring OtherNameOfCity(std::wstring_view cityName);

/// Whether layers that were made for a city of the first name are for this one. An empty name fits all.
bool IsNameOfCity(std::wstring_view mapName, std::wstring_view cityName);

} // namespace LumoLayer
