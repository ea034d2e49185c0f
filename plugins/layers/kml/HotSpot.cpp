#include "plugins/layers/kml/HotSpot.h"

#include "platform/text/LetterCase.h"
#include "plugins/layers/kml/TextValues.h"

namespace LumoLayer {
namespace {

/// From the lower left corner.
double ReadPart(const std::wstring& value, const std::wstring& units, LONG size) {
    if (value.empty())
        return 1; // as the standard has it
    const double number = KMLTextToFloat(value);
    if (Platform::EqualInAnyCase(units, L"pixels") && size > 0)
        return number / size;
    if (Platform::EqualInAnyCase(units, L"insetPixels") && size > 0) // from the upper right one
        return 1 - number / size;
    return number;
}

} // namespace

THotSpot ReadHotSpot(const TKMLVec2& spot, SIZE picture) {
    if (spot.x.empty() && spot.y.empty())
        return {};
    return {ReadPart(spot.x, spot.xunits, picture.cx), 1 - ReadPart(spot.y, spot.yunits, picture.cy)};
}

TKMLVec2 WriteHotSpot(const THotSpot& spot) {
    return {FloatToKMLText(spot.x), FloatToKMLText(1 - spot.y), L"fraction", L"fraction"};
}

bool CountsFromAbove(std::wstring_view pictureName) {
    pictureName = WithoutNumber(pictureName);
    return pictureName.starts_with(L"def") && pictureName.ends_with(L".png");
}

THotSpot ReadOwnHotSpot(const TKMLVec2& spot, SIZE picture, std::wstring_view pictureName) {
    THotSpot read = ReadHotSpot(spot, picture);
    if (CountsFromAbove(pictureName))
        read.y = 1 - read.y;
    return read;
}

TKMLVec2 WriteOwnHotSpot(THotSpot spot, std::wstring_view pictureName) {
    if (CountsFromAbove(pictureName))
        spot.y = 1 - spot.y;
    return WriteHotSpot(spot);
}

} // namespace LumoLayer
