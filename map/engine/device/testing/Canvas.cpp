#include "map/engine/device/testing/Canvas.h"

#include "map/engine/device/BitmapFile.h"
#include "map/engine/symbols/metafile/TMetaArc.h"
#include "map/engine/symbols/metafile/TMetaSelectObject.h"
#include "map/engine/symbols/metafile/TMetaStretchBlt.h"

namespace jqMap {

namespace {

constexpr int kTwentyPixels = 53;

HDC Screen() {
    static const HDC screen = CreateCompatibleDC(nullptr);
    return screen;
}

TMetaSelectObject Paint(COLORREF colour) {
    return {LOGPEN{PS_SOLID, {1, 0}, colour}, LOGBRUSH{BS_SOLID, colour, 0}};
}

void AddPictures(GraphLib& library) {
    TMetafile flag;
    flag.Add(Paint(kYellow)).Add(TMetaRectangle({0, 0, 60, 60})).Add(Paint(kRed)).Add(TMetaEllipse({15, 15, 45, 45}));
    flag.Add(TMetaPie({0, 0, 60, 60}, {60, 55}, {55, 60}));
    library.Add(TGraphObject::MakePoint(kFlagMarker, "flag", std::move(flag)));

    TMetafile image;
    image.Add(TMetaStretchBlt({-40, 40, 40, -40}, MakeBitmapFile(2, 2, std::array{kRed, kBlue, kGreen, kWhite})));
    library.Add(TGraphObject::MakePoint(kImageMarker, "image", std::move(image)));

    TMetafile fence(kTwentyPixels);
    fence.Add(Paint(kBlack)).Add(TMetaPolyline({{0, 0}, {kTwentyPixels, 0}}));
    fence.Add(Paint(kRed)).Add(TMetaEllipse({16, 8, 36, 28}));
    library.Add(TGraphObject::MakePatternLine(kPatternLine, "fence", std::move(fence)));

    TMetafile trees(kTwentyPixels);
    trees.Add(Paint(kGreen)).Add(TMetaEllipse({-12, -12, 12, 12}));
    library.Add(TGraphObject::MakePatternArea(kTiledArea, "wood", std::move(trees), kThinLine));
}

} // namespace

Canvas::Canvas(int width, int height, bool antialiased)
    : JQMapDevice(Screen(), MapSpace{{-10000000, -10000000, 10000000, 10000000}, 2, 4}, {0, 0, width, height}) {
    SetMapBounds({0, 0, width * kUnitsPerPixel, height * kUnitsPerPixel});
    SetAntialiasing(antialiased);
    Clear(nullptr, kPaper);
}

int Canvas::Count(COLORREF colour, const RECT& area) const {
    int count = 0;
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            count += At(x, y) == colour;
    return count;
}

int Canvas::Count(COLORREF colour) const {
    RECT all;
    return Count(colour, GetPixelRect(all));
}

void AddSampleSymbols(GraphLib& library) {
    AddPictures(library);
    library.Add(TGraphObject::MakeLine(kCasedRoad, "road", {PS_SOLID, 8, kYellow, {3, kBlack}}));
    library.Add(TGraphObject::MakeLine(kDashedLine, "border", {PS_DASH, 1, kBlue}));
    library.Add(TGraphObject::MakeLine(kThinLine, "thin", {PS_SOLID, 1, kBlue}));
    library.Add(TGraphObject::MakeArea(kOutlinedArea, "park", EdgedAreaSymbol::Solid(kGreen, kThinLine)));
    library.Add(
        TGraphObject::MakeArea(kEdgedArea, "yard", EdgedAreaSymbol({.brush = {BS_SOLID, kYellow, 0}}, {6, kBlue})));
    library.Add(TGraphObject::MakeArea(kBareArea, "bare", EdgedAreaSymbol::Solid(kGreen, 0)));
    library.Add(
        TGraphObject::MakeArea(kHatchedArea, "works", EdgedAreaSymbol::Hatched(11, kYellow, kGreen, kThinLine)));
    library.Add(TGraphObject::MakeArea(kFencedArea, "garden", EdgedAreaSymbol::Solid(kGreen, kPatternLine)));
    library.Add(TGraphObject::MakeText(kHaloText, "name", {L"Arial", 50, kBlue, {5, kWhite}, FW_BOLD}));
}

} // namespace jqMap
