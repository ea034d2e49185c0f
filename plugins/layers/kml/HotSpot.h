#pragma once

#include "plugins/layers/kml/TKMLStyle.h"

namespace LumoLayer {

/// The point of a picture that lies on the map's, as fractions of its width and height from the upper left corner.
struct THotSpot {
    double x = 0.5;
    double y = 0.5;
};

/// As all programs say it: from the lower edge. Without any, the middle is meant.
THotSpot ReadHotSpot(const TKMLVec2& spot, SIZE picture);
TKMLVec2 WriteHotSpot(const THotSpot& spot);

/// In the user's own files, and in what older versions have saved for others, the built-in icons' are counted from
/// above (FROZEN.md).
bool CountsFromAbove(std::wstring_view pictureName);
THotSpot ReadOwnHotSpot(const TKMLVec2& spot, SIZE picture, std::wstring_view pictureName);
TKMLVec2 WriteOwnHotSpot(THotSpot spot, std::wstring_view pictureName);

} // namespace LumoLayer
