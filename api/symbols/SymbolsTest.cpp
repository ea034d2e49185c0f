#include "api/symbols/Symbols.h"

#include "api/util/ApiCall.h"
#include "api/util/MapDevice.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "map/engine/device/JQMapDevice.h"
#include "platform/Rect.h"
#include "platform/drawing/WinImage.h"
#include "platform/objects/OleFont.h"
#include "platform/objects/SafeArray.h"

#include <gtest/gtest.h>

namespace {

using namespace jqMap;
using namespace VeskCore;
using namespace VeskUtil;

constexpr COLORREF kWhite = RGB(255, 255, 255), kRed = RGB(255, 0, 0), kBlue = RGB(0, 0, 255);
constexpr int kSide = 100;

Variant Integers(const std::vector<LONG>& numbers) {
    Variant list;
    list.parray = SafeArrayCreateVector(VT_I4, 0, numbers.size());
    list.vt = VT_ARRAY | VT_I4;
    for (std::size_t index = 0; index < numbers.size(); ++index)
        Platform::PutElement(*list.parray, index, numbers[index]);
    return list;
}

/// A white map device in the middle of a pass.
class Sheet {
public:
    explicit Sheet(bool antialiased = false) {
        m_device.SetAntialiasing(antialiased);
        m_device.Clear(nullptr, kWhite);
    }

    IMapDevice* Device() const { return m_lent.Get(); }

    /// The map points that these pixels of the finished picture show.
    Variant Points(const std::vector<POINT>& pixels) const {
        std::vector<LONG> numbers;
        for (const POINT pixel : pixels) {
            const tagGeoPoint point = ReadMapPoint(Position(pixel));
            numbers.insert(numbers.end(), {point.x, point.y});
        }
        return Integers(numbers);
    }

    ComPtr<IMapPoint> Position(POINT pixel) const {
        return Ask(Device(), &IMapDevice::DeviceToMap, MakeDevPoint(pixel));
    }

    HRESULT Draw(const ComPtr<ISymbol>& symbol, const std::vector<POINT>& pixels, const std::vector<LONG>& sizes = {}) {
        return symbol->Draw(Device(), Points(pixels),
                            Integers(sizes.empty() ? std::vector{LONG(pixels.size())} : sizes), {});
    }

    COLORREF At(int x, int y) {
        m_device.EndDraw();
        return GetPixel(m_device.GetDC(), x, y);
    }

    RECT Ink() {
        RECT bounds{};
        for (int y = 0; y < kSide; ++y)
            for (int x = 0; x < kSide; ++x)
                if (const RECT pixel{x, y, x + 1, y + 1}; At(x, y) != kWhite)
                    UnionRect(&bounds, &bounds, &pixel);
        return bounds;
    }

    /// How often a walk from that pixel to the sheet's edge comes from white into ink.
    int CountStrokes(POINT from, POINT step) {
        int strokes = 0;
        bool inked = false;
        for (POINT at = from; at.x < kSide && at.y < kSide; at = {at.x + step.x, at.y + step.y})
            strokes += !std::exchange(inked, At(at.x, at.y) != kWhite) && inked;
        return strokes;
    }

private:
    inline static const HDC kReference = CreateCompatibleDC(nullptr);
    inline static const MapSpace kSpace{.extent = {0, 0, 100000, 100000}};
    static constexpr RECT kArea{0, 0, kSide, kSide};

    JQMapDevice m_device{kReference, kSpace, kArea};
    LentMapDevice m_lent{m_device, DeviceTypeWindow};
};

ComPtr<IRasterMarkerSymbol> RedBar(int width, int height) {
    const auto fill = CreateSimpleFillSymbol(SimpleFillStyleSolid, kRed);
    return CreateRasterMarkerSymbol(CreateRasterSampleOfSymbol({width, height}, *fill.Get()).Get(), 1);
}

const std::vector<POINT> kSquare{{12, 12}, {92, 12}, {92, 92}, {12, 92}};

TEST(Symbols, EachLineStyleHasItsDashes) {
    // Four pixels wide, and 76 long.
    const std::pair<int, int> cases[] = {{SimpleLineStyleNull, 0},
                                         {SimpleLineStyleSolid, 1},
                                         {SimpleLineStyleDot, 9},
                                         {SimpleLineStyleDash, 4},
                                         {SimpleLineStyleDashDot, 7},
                                         {SimpleLineStyleDashDotDot, 7},
                                         {6, 0}};
    for (const auto& [style, strokes] : cases) {
        Sheet sheet;
        EXPECT_EQ(sheet.Draw(CreateSimpleLineSymbol(SimpleLineStyle(style), 1.1, kRed), {{10, 50}, {86, 50}}), S_OK);
        EXPECT_EQ(sheet.CountStrokes({0, 50}, {1, 0}), strokes) << style;
    }
}

TEST(Symbols, AScalableLineFollowsTheMapWithinItsBounds) {
    for (const auto& [bounded, width] : {std::pair(false, 30), std::pair(true, 15)}) {
        Sheet sheet;
        const LONG scale = Ask(sheet.Device(), &IMapDevice::get_Scale);
        const auto line = CreateSimpleLineSymbol(SimpleLineStyleSolid, 2, kRed);
        const auto scalable = line.As<IScalableSymbol>();
        scalable->put_Scalable(2);
        scalable->put_ReferenceScale(4 * scale);
        scalable->put_MaxScale(bounded ? 2 * scale : 0);

        sheet.Draw(line, {{30, 50}, {70, 50}});
        EXPECT_NEAR(Height(sheet.Ink()), width, 1);
    }
}

TEST(Symbols, HatchesRepeatEveryEightPixelsAndTakeNewColours) {
    const std::tuple<SimpleFillStyle, int, int> cases[] = {{SimpleFillStyleHatchedHorizontal, 0, 10},
                                                           {SimpleFillStyleHatchedVertical, 10, 0},
                                                           {SimpleFillStyleHatchedCross, 10, 10},
                                                           {SimpleFillStyleSolid, 1, 1},
                                                           {SimpleFillStyleNull, 0, 0},
                                                           {SimpleFillStyle(2), 0, 0}};
    for (const auto& [style, across, down] : cases) {
        Sheet sheet;
        sheet.Draw(CreateSimpleFillSymbol(style, kRed), kSquare);
        EXPECT_EQ(sheet.CountStrokes({0, 52}, {1, 0}), across) << style;
        EXPECT_EQ(sheet.CountStrokes({52, 0}, {0, 1}), down) << style;
    }

    Sheet sheet;
    const auto hatch = CreateSimpleFillSymbol(SimpleFillStyleHatchedCross, kRed);
    sheet.Draw(hatch, kSquare);
    hatch->put_ColorBg(0xFF0000FF);
    sheet.Draw(hatch, kSquare);
    EXPECT_EQ(sheet.At(52, 52), kBlue);
}

TEST(Symbols, PartsAreCheckedAndOnlyAnOpposedRingIsAHole) {
    const auto fill = CreateSimpleFillSymbol(SimpleFillStyleSolid, kRed);
    std::vector<POINT> rings = kSquare;
    rings.insert(rings.end(), {{40, 40}, {40, 60}, {60, 60}, {60, 40}});

    Sheet sheet;
    EXPECT_EQ(sheet.Draw(fill, rings, {4, 5}), E_INVALIDARG);
    EXPECT_EQ(sheet.Draw(fill, rings, {-1, 4}), E_INVALIDARG);
    EXPECT_EQ(fill->Draw(sheet.Device(), sheet.Points(rings), {}, {}), S_FALSE);
    EXPECT_EQ(fill->Draw(nullptr, {}, {}, {}), E_INVALIDARG);
    EXPECT_EQ(sheet.Draw(fill, rings, {4, 0, 4}), S_OK);
    EXPECT_EQ(sheet.At(20, 20), kRed);
    EXPECT_EQ(sheet.At(50, 50), kWhite);
}

TEST(Symbols, AMarkerIsTurnedBeforeItsFirstDrawing) {
    Sheet sheet;
    const auto marker = RedBar(30, 10);
    marker->put_Angle(-270);
    marker->SetHotSpot(0, 0);
    const auto hits = [&](POINT pixel) {
        return Ask(marker, &ISymbol::IsPointInside, sheet.Device(), sheet.Position(pixel), sheet.Points({{20, 20}}),
                   Variant(), Variant());
    };

    EXPECT_EQ(Ask(marker, &IMarkerSymbol::get_Angle), 90);
    EXPECT_EQ(ReadDevSize(Ask(marker, &IMarkerSymbol::GetMarkerSize, sheet.Device())), (SIZE{10, 30}));
    EXPECT_TRUE(hits({29, 49}));
    EXPECT_FALSE(hits({30, 49}));
    sheet.Draw(marker, {{20, 20}});
    EXPECT_EQ(sheet.Ink(), (RECT{20, 20, 30, 50}));
}

TEST(Symbols, AntialiasingChangesNeitherSizesNorPlaces) {
    const FONTDESC description{sizeof(FONTDESC), L"Arial", {200000}, FW_NORMAL, 0, FALSE, FALSE, FALSE};
    ComPtr<IFont> font;
    ASSERT_EQ(OleCreateFontIndirect(&description, IFont::kIid, reinterpret_cast<void**>(font.Receive())), S_OK);
    const auto scalableMarker = RedBar(20, 40);
    scalableMarker.As<IScalableSymbol>()->put_Scalable(VARIANT_TRUE);

    const std::function<void(Sheet&)> drawings[] = {
        [](Sheet& sheet) {
            sheet.Draw(RedBar(20, 40), {{50, 50}});
        },
        [&](Sheet& sheet) {
            sheet.Draw(scalableMarker, {{50, 50}});
        },
        [](Sheet& sheet) {
            sheet.Draw(CreateSimpleLineSymbol(SimpleLineStyleSolid, 3, kRed), {{20, 30}, {70, 60}});
        },
        [&](Sheet& sheet) {
            CreateTextSymbol(font.Get(), kRed)->DrawTextSymbol(sheet.Device(), 0, 0, Bstr(L"Шаг").Get());
        }};
    for (const auto& draw : drawings) {
        Sheet plain, smooth(true);
        draw(plain);
        draw(smooth);

        const RECT expected = plain.Ink(), found = smooth.Ink();
        EXPECT_GT(Width(expected), 15);
        for (const auto side : {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom})
            EXPECT_NEAR(found.*side, expected.*side, 1) << &draw - drawings;
    }
}

TEST(Symbols, ASampleIsClearWhereItsSymbolIsNot) {
    const auto line = CreateSimpleLineSymbol(SimpleLineStyleSolid, 1.1, kBlue);
    const auto image = ReadRaster(CreateRasterSampleOfSymbol({16, 16}, *line.Get()))->GetImage();
    const RGBQUAD corner = image->getPixelColor(0, 0), middle = image->getPixelColor(8, 8);

    EXPECT_EQ(corner.rgbReserved, 0);
    EXPECT_EQ(middle.rgbReserved, 255);
    EXPECT_EQ(RGB(middle.rgbRed, middle.rgbGreen, middle.rgbBlue), kBlue);
    EXPECT_ANY_THROW(CreateRasterSampleOfSymbol({1025, 10}, *line.Get()));
}

} // namespace
