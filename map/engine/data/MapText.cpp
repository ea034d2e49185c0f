#include "map/engine/data/MapText.h"

#include "core/text/Conversion.h"

#include <algorithm>

namespace jqMap {

std::wstring FromMapText(std::string_view text) {
    return Cp1251ToWide(text);
}

std::string ToMapText(std::wstring_view text) {
    return WideToCp1251(text);
}

bool SameMapName(std::string_view a, std::string_view b) {
    const auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

} // namespace jqMap
