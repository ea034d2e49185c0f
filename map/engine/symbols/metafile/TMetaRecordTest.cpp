#include "map/engine/data/JqException.h"
#include "map/engine/data/stream/JQMemoryStream.h"
#include "map/engine/device/testing/Canvas.h"
#include "map/engine/symbols/metafile/TMetaArc.h"
#include "map/engine/symbols/metafile/TMetaSelectObject.h"
#include "map/engine/symbols/metafile/TMetaStretchBlt.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using Points = std::vector<POINT>;
using Words = std::vector<std::int16_t>;

Words Written(const TMetaRecord& record) {
    jqcmp::JQMemoryOutputStream out;
    record.Write(out);
    Words words(out.GetBytes().size() / 2);
    std::memcpy(words.data(), out.GetBytes().data(), out.GetBytes().size());
    return words;
}

jqcmp::JQMemoryInputStream StreamOf(const Words& words) {
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(words.data());
    return jqcmp::JQMemoryInputStream({bytes, bytes + 2 * words.size()});
}

Points ControlPoints(const TMetaRecord& record) {
    Points points;
    for (int index = 0; index < record.GetControlPointCount(); ++index)
        points.push_back(record.GetControlPoint(index));
    return points;
}

TEST(MetaRecord, EveryKindHasItsByteForm) {
    const auto check = [](const TMetaRecord& record, const Words& expected) {
        EXPECT_EQ(Written(*record.Clone()), expected);
        auto in = StreamOf(expected);
        EXPECT_EQ(Written(*TMetaRecord::Read(in)), expected);
        EXPECT_EQ(in.BytesLeft(), 0u);
    };
    check(TMetaEllipse({10, 20, 30, -40}), {14, 0, 1048, 10, 20, 30, -40});
    check(TMetaArc({1, 2, 3, 4}, {5, 6}, {7, 8}), {22, 0, 2071, 1, 2, 3, 4, 5, 6, 7, 8});
    check(TMetaChord({1, 2, 3, 4}, {5, 6}, {7, 8}), {22, 0, 2096, 1, 2, 3, 4, 5, 6, 7, 8});
    check(TMetaPie({1, 2, 3, 4}, {5, 6}, {7, 8}), {22, 0, 2074, 1, 2, 3, 4, 5, 6, 7, 8});
    check(TMetaPolyline({{1, 2}, {3, 4}}), {16, 0, 805, 2, 1, 2, 3, 4});
    check(TMetaPolygon(), {8, 0, 804, 0});
    check(TMetaRectangle({1, 2, 3, 4}), {24, 0, 1051, 4, 1, 2, 3, 2, 3, 4, 1, 4});
    check(TMetaStretchBlt({1, 2, 3, 4}, {9, 0}), {28, 0, 2851, 4, 1, 2, 3, 2, 3, 4, 1, 4, 0, 9});
    check(TMetaSelectObject(), {8, 0, 301, -1});
    check(TMetaSelectObject({}, LOGBRUSH{2, 7, 5}), {16, 0, 301, 1, 2, 7, 0, 5});
    check(TMetaSelectObject(LOGPEN{1, {3, 0}, 6}, LOGBRUSH{2, 7, 5}), {26, 0, 301, 2, 1, 3, 0, 6, 0, 2, 7, 0, 5});
}

TEST(MetaRecord, APictureStepsOverAnUnknownRecordButNotBeyondItsBytes) {
    Words words = {2, 70,   5, 0, 0, 0, 0, 1, 0, 0, 0, /* unknown */ 10, 0, 999, 1, 1, /* ellipse */ 14,
                   0, 1048, 1, 2, 3, 4};
    TMetafile picture;
    auto in = StreamOf(words);
    picture.Read(in);
    EXPECT_EQ(picture.GetPatternLength(), 70);
    EXPECT_EQ(picture.GetBounds(), (RECT{1, 2, 3, 4}));
    for (const std::int16_t length : {2, 1000}) {
        words[11] = length;
        auto damaged = StreamOf(words);
        EXPECT_THROW(picture.Read(damaged), jqcmp::JqException);
    }
}

TEST(MetaRecord, CuttingTurningAndScaling) {
    TMetaPolygon square({{0, 0}, {10, 0}, {10, 10}, {0, 10}});
    square.CutHalfPlane(5, 0, 0, 1);
    EXPECT_EQ(ControlPoints(square), (Points{{5, 0}, {10, 0}, {10, 10}, {5, 10}}));
    square.Rotate(0, 3);
    square.Scale(0.55, 2);
    EXPECT_EQ(ControlPoints(square), (Points{{0, 10}, {0, 20}, {-5, 20}, {-5, 10}}));

    TMetaEllipse oval({10, -2, 20, 2});
    oval.Rotate(0, 1);
    EXPECT_EQ(oval.GetBounds(), (RECT{-5, 10, 5, 20}));
    oval.CutHalfPlane(1, 0, 0, 1);
    oval.Offset(3, 3);
    EXPECT_EQ(oval.GetBounds(), RECT{});
}

TEST(MetaRecord, AFigureWithoutExtentIsOneBlackPixel) {
    Canvas canvas(20, 20);
    TMetaPolyline({{3, 3}, {3, 3}}).Play(canvas, 2, false);
    TMetaEllipse({8, 8, 8, 8}).Play(canvas, 1, false);
    TMetaStretchBlt({9, 9, 9, 9}, {}).Play(canvas, 1, false);
    TMetaEllipse().Play(canvas, 1, false);
    EXPECT_EQ(std::tuple(canvas.At(6, 6), canvas.At(8, 8), canvas.At(9, 9)), std::tuple(kBlack, kBlack, kBlack));
    EXPECT_EQ(canvas.Count(kPaper), 400 - 3);
}

TEST(MetaRecord, APictureLeavesTheCallersPenAlone) {
    Canvas canvas(20, 20);
    const GdiObject own(CreatePen(PS_SOLID, 1, kBlue));
    const ScopedSelection selection(canvas.GetDC(), own.get());
    const POINT point{5, 5};
    TMetafile().Add(TMetaSelectObject(LOGPEN{PS_SOLID, {1, 0}, kRed}, {})).DrawAtPoints(canvas, &point, 1, false);
    EXPECT_EQ(GetCurrentObject(canvas.GetDC(), OBJ_PEN), own.get());
    EXPECT_NE(GetObjectW(own.get(), 0, nullptr), 0);
}

TEST(MetaRecord, ControlPointsReshapeTheFigure) {
    TMetaRectangle box({0, 0, 10, 10});
    box.SetControlPoint(1, 20, -5);
    EXPECT_EQ(ControlPoints(box), (Points{{0, -5}, {20, -5}, {20, 10}, {0, 10}}));
    EXPECT_EQ(box.AddPoint(1, 1), -1);

    TMetaEllipse circle({0, 0, 10, 10});
    circle.SetControlPoint(0, 0, 0);
    circle.SetControlPoint(1, 6, 8);
    EXPECT_EQ(circle.GetBounds(), (RECT{-10, -10, 10, 10}));

    TMetaPie pie({-10, -10, 10, 10}, {10, 0}, {0, 10});
    pie.SetControlPoint(1, -20, 0);
    EXPECT_EQ(ControlPoints(pie), (Points{{0, 0}, {-20, 0}, {0, 20}}));

    TMetaArc arc({-40, -40, 40, 40}, {-40, 0}, {40, 0});
    EXPECT_EQ(arc.GetControlPoint(2), (POINT{0, -40}));
    arc.SetControlPoint(1, 0, 0);
    EXPECT_EQ(arc.GetBounds(), (RECT{-40, -20, 0, 20}));
    arc.SetControlPoint(2, -20, 10);
    EXPECT_EQ(ControlPoints(arc), (Points{{0, 0}, {-40, 0}, {-20, 10}}));
}

TEST(MetaRecord, HitTests) {
    const TMetaPolyline line({{0, 0}, {100, 0}});
    EXPECT_TRUE(line.HitTest(50, 3, 5));
    EXPECT_FALSE(line.HitTest(120, 0, 5));
    EXPECT_TRUE(TMetaRectangle({0, 0, 10, 10}).HitTest(5, 5, 0));
    EXPECT_FALSE(TMetaRectangle({0, 0, 10, 10}).HitTest(11, 5, 5));

    const RECT box{-100, -100, 100, 100}; // the quarter towards +x and -y
    const POINT start{0, -100}, end{100, 0};
    const struct {
        POINT point;
        bool arc, chord, pie;
    } cases[] = {{{70, -70}, true, true, true},
                 {{60, -60}, false, true, true},
                 {{20, -20}, false, false, true},
                 {{-70, 70}, false, false, false},
                 {{90, -90}, false, false, false}};
    for (const auto& [point, arc, chord, pie] : cases) {
        EXPECT_EQ(TMetaArc(box, start, end).HitTest(point.x, point.y, 3), arc) << point.x;
        EXPECT_EQ(TMetaChord(box, start, end).HitTest(point.x, point.y, 3), chord) << point.x;
        EXPECT_EQ(TMetaPie(box, start, end).HitTest(point.x, point.y, 3), pie) << point.x;
    }
}

} // namespace
} // namespace jqMap
