#pragma once

#include "map/engine/device/GraphLib.h"
#include "map/engine/device/JQMapDevice.h"

namespace jqMap {

constexpr COLORREF kPaper = RGB(250, 245, 230);
constexpr COLORREF kRed = RGB(255, 0, 0);
constexpr COLORREF kGreen = RGB(0, 140, 0);
constexpr COLORREF kBlue = RGB(0, 0, 255);
constexpr COLORREF kYellow = RGB(255, 220, 0);
constexpr COLORREF kBlack = RGB(0, 0, 0);
constexpr COLORREF kWhite = RGB(255, 255, 255);

/// A cleared map device for tests, with y growing south and a metre to the pixel.
class Canvas : public JQMapDevice {
public:
    static constexpr int kUnitsPerPixel = 100;

    Canvas(int width, int height, bool antialiased = false);

    COLORREF At(int x, int y) const { return GetPixel(GetDC(), x, y); }
    /// The pixels of that colour within the rectangle, or everywhere.
    int Count(COLORREF colour, const RECT& area) const;
    int Count(COLORREF colour) const;
};

enum SampleCode {
    kFlagMarker = 1, ///< a red disc, 11 pixels wide, in a yellow square
    kImageMarker,    ///< 30 pixels wide: red top left, blue top right, green bottom left, the rest transparent
    kCasedRoad,      ///< 3 pixels of yellow in 5 of black
    kDashedLine,
    kThinLine,
    kPatternLine, ///< a black line with a red disc on its left every 20 pixels
    kOutlinedArea,
    kEdgedArea,
    kBareArea,
    kHatchedArea,
    kTiledArea,  ///< a green disc every 20 pixels
    kFencedArea, ///< outlined by the pattern line
    kHaloText,   ///< blue in white
};

/// One symbol of each kind.
void AddSampleSymbols(GraphLib& library);

} // namespace jqMap
