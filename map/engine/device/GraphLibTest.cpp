#include "map/engine/data/JqException.h"
#include "map/engine/device/testing/Canvas.h"
#include "testing/Damage.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr POINT kAcross[] = {{10, 50}, {190, 50}};
constexpr POINT kSquare[] = {{20, 20}, {100, 20}, {100, 80}, {20, 80}, {20, 20}};
constexpr int kSquareSize = 5;
constexpr RECT kInSquare{24, 24, 96, 72};

Bytes Join(std::initializer_list<Bytes> pieces) {
    Bytes all;
    for (const Bytes& piece : pieces)
        all.insert(all.end(), piece.begin(), piece.end());
    return all;
}

Bytes BlockHeader(std::uint8_t records) {
    return Join({Bytes(8, 9), {2, 0, 'a', 'b'}, Bytes(8, 9), {records, 0}, Bytes(4, 9)});
}

Bytes Record(std::uint8_t code, const Bytes& body) {
    return Join({{code, 0, 0, 0, 9, 9, 9, 9, 1, 0, 'n', std::uint8_t(body.size()), 0}, body});
}

class GraphLibTest : public testing::Test {
protected:
    GraphLibTest() {
        GraphLib written;
        AddSampleSymbols(written);
        m_library.Load(written.Save());
        m_library.SetColours(kRed, kRed, false);
    }

    void DrawLine(int code, bool highlight = false) {
        for (int pass = 0; pass <= m_library.HasCasing(kLineSymbol, code); ++pass)
            m_library.DrawPolyline(m_canvas, kAcross, 2, code, highlight, pass);
    }

    void DrawArea(int code, bool highlight = false) {
        for (int pass = 0; pass <= m_library.HasCasing(kAreaSymbol, code); ++pass)
            m_library.DrawPolyPolygon(m_canvas, kSquare, &kSquareSize, 1, code, highlight, pass);
    }

    void DrawEverything(const POINT* ring, int count) {
        for (int code = kFlagMarker; code <= kHaloText; ++code) {
            m_library.DrawPoints(m_canvas, ring, count, code, false);
            for (const int pass : {kCasingPass, kInnerPass}) {
                m_library.DrawPolyline(m_canvas, ring, count, code, false, pass);
                m_library.DrawPolyPolygon(m_canvas, ring, &count, 1, code, false, pass);
            }
        }
        for (const int kind : {kLabelCentredOnPath, kLabelTopLeft, kLabelCentred})
            m_library.DrawText(m_canvas, ring, 2, L"Ул", kHaloText, false, kind);
        m_library.ReleaseObjects(m_canvas);
    }

    Canvas m_canvas{200, 100};
    GraphLib m_library;
};

TEST_F(GraphLibTest, LoadsBytesWorkedOutByHand) {
    const Bytes dashed = {1, 0, 0, /* pen */ 1, 0, 4, 0, 0, 0, 1, 2, 3, 0, /* text colour */ 0, 0, 0, 0};
    Bytes second = dashed;
    second[5] = 77;
    const Bytes text = Join({{3, 0, 4, 30, 0}, Bytes(48), {7, 0, 0, 0, /* outline */ 5, 0, 0, 8, 0, 0}});
    m_library.Load(Join({BlockHeader(0), BlockHeader(3), Record(5, dashed), Record(5, second), Record(6, {}),
                         BlockHeader(0), BlockHeader(1), Record(9, text)}));

    const LOGPEN& pen = m_library.Find(kLineSymbol, 5).GetLineSymbol().GetPen();
    EXPECT_EQ(std::tuple(pen.lopnStyle, pen.lopnWidth.x, pen.lopnColor), std::tuple(1u, 4, RGB(1, 2, 3)));
    EXPECT_EQ(m_library.Find(kLineSymbol, 6).GetName(), "n");
    const EdgedFontSymbol& font = m_library.Find(kTextSymbol, 9).GetFontSymbol();
    EXPECT_EQ(font.GetTextColor(), 7u);
    EXPECT_EQ(font.GetEdge(), (SymbolEdge{3, RGB(0, 8, 0), true}));
    EXPECT_EQ(m_library.Find(kAreaSymbol, kBareArea).GetCode(), GraphLib::kDefaultCode);
}

TEST_F(GraphLibTest, SavesWhatItLoadedAndRefusesHalfOfIt) {
    GraphLib written;
    AddSampleSymbols(written);
    Bytes bytes = written.Save();
    EXPECT_EQ(m_library.Save(), bytes);
    bytes.pop_back();
    EXPECT_THROW(m_library.Load(bytes), jqcmp::JqException);
    EXPECT_EQ(m_library.Find(kLineSymbol, kCasedRoad).GetCode(), GraphLib::kDefaultCode);
}

TEST_F(GraphLibTest, ARoadLiesInTheMiddleOfItsCasing) {
    DrawLine(kCasedRoad);
    const COLORREF expected[] = {kPaper, kBlack, kYellow, kYellow, kYellow, kBlack, kPaper};
    for (int row = 0; row < 7; ++row)
        EXPECT_EQ(m_canvas.At(100, 47 + row), expected[row]) << row;
}

TEST_F(GraphLibTest, HighlightingLastsForOneCall) {
    DrawLine(kDashedLine, true);
    const int dashes = m_canvas.Count(kRed);
    EXPECT_GT(dashes, 90);
    EXPECT_EQ(m_canvas.Count(kPaper), 200 * 100 - dashes);
    EXPECT_EQ(GetCurrentObject(m_canvas.GetDC(), OBJ_PEN), GetStockObject(BLACK_PEN));
    DrawLine(kDashedLine);
    EXPECT_EQ(m_canvas.Count(kBlue), dashes);
}

TEST_F(GraphLibTest, AreasGetTheirFillAndOutline) {
    const struct {
        int code;
        bool highlight, outlineOnly;
        COLORREF inside, onOutline, outside;
    } cases[] = {
        {kOutlinedArea, false, false, kGreen, kBlue, kPaper}, {kBareArea, false, false, kGreen, kBlack, kPaper},
        {kEdgedArea, false, false, kYellow, kYellow, kBlue},  {kOutlinedArea, true, false, kRed, kBlue, kPaper},
        {kOutlinedArea, true, true, kPaper, kRed, kPaper},    {999, false, false, kBlack, kBlack, kPaper}};
    for (const auto& each : cases) {
        m_canvas.Clear(nullptr, kPaper);
        m_library.SetColours(kRed, kRed, each.outlineOnly);
        DrawArea(each.code, each.highlight);
        EXPECT_EQ(std::tuple(m_canvas.At(21, 50), m_canvas.At(20, 50), m_canvas.At(18, 50)),
                  std::tuple(each.inside, each.onOutline, each.outside))
            << each.code;
    }
}

TEST_F(GraphLibTest, ALineAfterAnAreaOutlinedWithItIsStillDrawn) {
    m_library.DrawPolyPolygon(m_canvas, kSquare, &kSquareSize, 1, kOutlinedArea, false, kInnerPass);
    EXPECT_EQ(m_canvas.Count(kPaper), 200 * 100);
    m_library.DrawPolyline(m_canvas, kAcross, 2, kThinLine, false, kInnerPass);
    EXPECT_EQ(m_canvas.Count(kBlue), 180);
}

TEST_F(GraphLibTest, AHatchHasTheBrushColourInItsZeroBits) {
    DrawArea(kHatchedArea); // every row is 0x10
    EXPECT_EQ(m_canvas.At(43, 50), kGreen);
    EXPECT_EQ(m_canvas.Count(kGreen, kInSquare) * 7, m_canvas.Count(kYellow, kInSquare));
}

TEST_F(GraphLibTest, TilesFillOnlyTheAreaAndMoveWithTheMap) {
    DrawArea(kTiledArea);
    EXPECT_EQ(m_canvas.At(40, 40), kGreen);
    EXPECT_EQ(m_canvas.At(50, 50), kPaper);
    EXPECT_EQ(m_canvas.Count(kGreen), m_canvas.Count(kGreen, {20, 20, 100, 80}));

    m_canvas.SetMapBounds({1000, 1000, 21000, 11000});
    m_canvas.Clear(nullptr, kPaper);
    DrawArea(kTiledArea);
    EXPECT_EQ(m_canvas.At(40, 40), kPaper);
    EXPECT_EQ(m_canvas.At(50, 50), kGreen);
}

TEST_F(GraphLibTest, APatternFollowsItsLineRoundABendAndEndsWithIt) {
    const POINT bent[] = {{10, 20}, {115, 20}, {115, 75}};
    m_library.DrawPolyline(m_canvas, bent, 3, kPatternLine, false, kCasingPass);
    EXPECT_GE(m_canvas.Count(kBlack, {10, 20, 116, 21}), 98);
    for (const POINT disc : {POINT{20, 13}, POINT{100, 13}, POINT{122, 25}, POINT{122, 65}})
        EXPECT_EQ(m_canvas.At(disc.x, disc.y), kRed) << disc.x << " " << disc.y;
    EXPECT_EQ(m_canvas.Count(kPaper, {0, 77, 200, 100}), 200 * 23);
    EXPECT_EQ(m_canvas.Count(kBlack, {117, 0, 200, 100}), 0);

    m_canvas.Clear(nullptr, kPaper);
    DrawArea(kFencedArea);
    EXPECT_EQ(m_canvas.At(30, 13), kRed);
}

TEST_F(GraphLibTest, MarkersAreCentredAndImagesUprightWithWhiteLeftOut) {
    m_library.DrawPoints(m_canvas, kAcross, 2, kFlagMarker, false);
    EXPECT_EQ(std::tuple(m_canvas.At(190, 50), m_canvas.At(180, 60), m_canvas.At(177, 50)),
              std::tuple(kRed, kYellow, kPaper));

    const POINT middle{100, 50};
    const auto quarters = [&] {
        return std::array{m_canvas.At(93, 43), m_canvas.At(107, 43), m_canvas.At(93, 57), m_canvas.At(107, 57)};
    };
    m_library.DrawPoints(m_canvas, &middle, 1, kImageMarker, false);
    EXPECT_EQ(quarters(), (std::array{kRed, kBlue, kGreen, kPaper}));
    m_library.DrawPoints(m_canvas, &middle, 1, kImageMarker, true);
    EXPECT_EQ(quarters(), (std::array{kRed, kRed, kRed, kPaper}));
}

TEST_F(GraphLibTest, WithoutSymbolsOnlyHairlinesAndCrossesRemain) {
    EXPECT_EQ(m_library.SetSymbolsEnabled(0), 1);
    DrawLine(kCasedRoad);
    EXPECT_TRUE(m_library.DrawText(m_canvas, kAcross, 2, L"Text", kHaloText, false, kLabelCentred));
    m_library.DrawPoints(m_canvas, kSquare, 1, kFlagMarker, false);
    EXPECT_EQ(m_canvas.Count(kYellow), 180);
    EXPECT_EQ(m_canvas.Count(kPaper), 200 * 100 - 180 - 7);
}

TEST_F(GraphLibTest, TextLiesWhereItsKindSaysWithinAHalo) {
    const struct {
        int kind;
        RECT box;
    } cases[] = {{kLabelOnPath, {7, 33, 60, 53}},
                 {kLabelCentredOnPath, {7, 37, 60, 57}},
                 {kLabelTopLeft, {7, 49, 60, 68}},
                 {kLabelCentred, {78, 39, 122, 59}}};
    for (const auto& each : cases) {
        m_canvas.Clear(nullptr, kPaper);
        ASSERT_TRUE(m_library.DrawText(m_canvas, kAcross, 2, L"ННН", kHaloText, false, each.kind));
        EXPECT_GT(m_canvas.Count(kBlue, each.box), 30) << each.kind;
        EXPECT_GT(m_canvas.Count(kWhite, each.box), 100) << each.kind;
        EXPECT_EQ(200 * 100 - m_canvas.Count(kPaper),
                  Width(each.box) * Height(each.box) - m_canvas.Count(kPaper, each.box))
            << each.kind;
    }
    EXPECT_FALSE(m_library.DrawText(m_canvas, kAcross, 2, L"Н", kHaloText, false, 13));

    m_canvas.SetSymbolScale({.reference = 1, .scale = 8});
    EXPECT_FALSE(m_library.DrawText(m_canvas, kAcross, 2, L"Н", kHaloText, false, kLabelOnPath));
    EXPECT_TRUE(m_library.DrawText(m_canvas, kAcross, 2, L"Н", kHaloText, false, kLabelCentred));
}

TEST_F(GraphLibTest, OnlyTheEdgeOfTheWindowCutsAMovedName) {
    Canvas moved(200, 100);
    for (const int kind : {kLabelCentredOnPath, kLabelCentred}) {
        const POINT path[] = {{11, 81}, {70, 40}, {130, 33}, {195, 60}};
        const POINT movedPath[] = {{-56, 36}, {3, -5}, {63, -12}, {128, 15}};
        const int count = kind == kLabelCentred ? 2 : 4;
        m_library.DrawText(m_canvas, path, count, L"Садовая улица", kHaloText, false, kind);
        m_library.DrawText(moved, movedPath, count, L"Садовая улица", kHaloText, false, kind);
    }
    EXPECT_GT(moved.Count(kBlue), 0);
    for (int y = 0; y < 100 - 45; ++y)
        for (int x = 0; x < 200 - 67; ++x)
            ASSERT_EQ(moved.At(x, y), m_canvas.At(x + 67, y + 45)) << x << " " << y;
}

TEST_F(GraphLibTest, SymbolExtents) {
    RECT extent;
    EXPECT_TRUE(m_library.GetSymbolExtent(kPointSymbol, kFlagMarker, extent));
    EXPECT_EQ(extent, (RECT{-1, -1, 61, 61}));
    EXPECT_TRUE(m_library.GetSymbolExtent(kLineSymbol, kPatternLine, extent));
    EXPECT_EQ(extent, (RECT{0, -1, 53, 29}));
    EXPECT_TRUE(m_library.GetSymbolExtent(kTextSymbol, kHaloText, extent));
    EXPECT_EQ(extent, (RECT{0, 0, 150, 150}));
    EXPECT_FALSE(m_library.GetSymbolExtent(kLineSymbol, kCasedRoad, extent));
}

TEST_F(GraphLibTest, ExtremePointsAndScalesGiveAPicture) {
    const POINT far[] = {
        {INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}, {INT32_MIN, INT32_MAX}, {INT32_MIN, INT32_MIN}};
    m_library.SetVertexMarks(true);
    for (const SymbolScale scale : {SymbolScale{}, {INT32_MAX, 0, 0, 1}, {1, 0, 0, INT32_MAX}, {-5, 0, 0, 1}}) {
        m_canvas.SetSymbolScale(scale);
        DrawEverything(far, 4);
        DrawEverything(kSquare, kSquareSize);
    }
    EXPECT_LT(m_canvas.Count(kPaper), 200 * 100);
}

TEST_F(GraphLibTest, ADamagedLibraryGivesAnErrorOrAPicture) {
    const Bytes sound = m_library.Save();
    int drawn = 0;
    for (unsigned seed = 0; seed < Testing::DamageRounds(150); ++seed) {
        const std::string damaged = Testing::Damaged({sound.begin(), sound.end()}, seed);
        try {
            m_library.Load({damaged.begin(), damaged.end()});
        } catch (const jqcmp::JqException&) {
            continue;
        }
        DrawEverything(kSquare, kSquareSize);
        ++drawn;
    }
    EXPECT_GT(drawn, 0);
}

} // namespace
} // namespace jqMap
