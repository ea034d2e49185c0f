#include "plugins/layers/document/CityNames.h"

#include "platform/text/LetterCase.h"

namespace LumoLayer {

std::wstring OtherNameOfCity(std::wstring_view cityName) {
    constexpr std::wstring_view kCity = L"Самара";
    constexpr std::wstring_view kRegion = L"Самарская область";
    if (Platform::EqualInAnyCase(cityName, kCity))
        return std::wstring(kRegion);
    return std::wstring(Platform::EqualInAnyCase(cityName, kRegion) ? kCity : L"");
}

bool IsNameOfCity(std::wstring_view mapName, std::wstring_view cityName) {
    return mapName.empty() || mapName == cityName || Platform::EqualInAnyCase(mapName, OtherNameOfCity(cityName));
}

} // namespace LumoLayer
