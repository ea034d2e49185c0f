#include "map/engine/project/ShapePainter.h"

#include "map/engine/device/testing/Canvas.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

TEST(ShapePainter, PatternsMoveWithTheMapThoughTheirShapeBeginsOutside) {
    constexpr int kSide = 120, kStep = 7;
    constexpr POINT kSlanted[] = {{-407, 20}, {-30, -40}, {-400, -130}, {60, -200}, {90, 70}, {-407, 20}};
    std::vector<tagGeoPoint> points;
    for (const POINT& corner : kSlanted)
        points.push_back({corner.x * Canvas::kUnitsPerPixel, corner.y * Canvas::kUnitsPerPixel});
    const std::tuple<SymbolKind, int, GeoObject> shapes[] = {
        {kLineSymbol, kPatternLine, GeoObject(GeoComplex(kPartPolyline, points))},
        {kLineSymbol, kDashedLine, GeoObject(GeoComplex(kPartPolyline, points))},
        {kAreaSymbol, kFencedArea, GeoObject(GeoComplex(kPartRing, points))}};

    GraphLib library;
    AddSampleSymbols(library);
    Canvas canvas(kSide, kSide);
    for (const auto& [kind, code, shape] : shapes) {
        std::vector<COLORREF> first;
        for (int step = 0; step < 20; ++step) {
            const int moved = step * kStep;
            canvas.SetMapBounds({moved * Canvas::kUnitsPerPixel, 0, (moved + kSide) * Canvas::kUnitsPerPixel,
                                 kSide * Canvas::kUnitsPerPixel});
            canvas.Clear(nullptr, kPaper);
            ShapePainter(library, canvas, {}, {kind, code}).Draw(shape);
            canvas.EndDraw();
            for (int y = 0; y < kSide; ++y)
                for (int x = moved; x < kSide; ++x)
                    if (step == 0)
                        first.push_back(canvas.At(x, y));
                    else
                        ASSERT_EQ(canvas.At(x - moved, y), first[y * kSide + x]) << code << ": " << x << ", " << y;
        }
        EXPECT_GT(std::ranges::count(first, kPaper), 0);
        EXPECT_LT(std::ranges::count(first, kPaper), std::ssize(first));
    }
}

} // namespace
} // namespace jqMap
