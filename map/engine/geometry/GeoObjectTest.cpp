#include "map/engine/geometry/GeoObject.h"

#include "map/engine/data/JqException.h"
#include "map/engine/data/testing/ShapeText.h"
#include "map/engine/geometry/Chains.h"
#include "map/engine/geometry/GeoMatrix.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/geometry/RingCrossings.h"

#include <gtest/gtest.h>

namespace jqMap {
namespace {

using Points = std::vector<tagGeoPoint>;

GeoComplex Box(int x1, int y1, int x2, int y2, int orientation = kOuterRing) {
    return {kPartRing, {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}, orientation};
}

GeoComplex Line(Points points) {
    return {kPartPolyline, std::move(points)};
}

GeoComplex Dots(Points points) {
    return {kPartPoints, std::move(points)};
}

GeoObject Of(std::initializer_list<GeoComplex> parts) {
    GeoObject object;
    for (const GeoComplex& part : parts)
        object.AddPart(part);
    return object;
}

GeoObject Courtyard() {
    return Of({Box(0, 0, 100, 100), Box(40, 40, 60, 60, kHoleRing)});
}

std::array<int, 4> Corners(const GeoRect& rect) {
    return {rect.x1, rect.y1, rect.x2, rect.y2};
}

TEST(GeoRect, IsNormalisedAndCombines) {
    const GeoRect rect(5, 9, 1, 2);
    EXPECT_EQ(Corners(rect), (std::array{1, 2, 5, 9}));
    EXPECT_EQ(rect.GetArea(), 28);
    EXPECT_EQ(rect.GetPerimeter(), 22);
    EXPECT_TRUE(GeoRect(INT32_MAX, 7, INT32_MAX, 7).IsEmpty());
    EXPECT_EQ(Corners(Union(GeoRect(), rect)), Corners(rect));
    EXPECT_EQ(Corners(Union(rect, GeoRect(7, 0, 8, 3))), (std::array{1, 0, 8, 9}));
    EXPECT_EQ(Corners(Intersection(rect, GeoRect(5, 0, 8, 3))), (std::array{5, 2, 5, 3}));
    EXPECT_TRUE(Intersection(rect, GeoRect(6, 0, 8, 3)).IsEmpty());
}

TEST(Geometry, DistancesToAPoint) {
    const GeoRect rect(0, 0, 100, 50);
    const GeoComplex ring = Box(0, 0, 100, 50), line = Line({{0, 0}, {0, 0}, {100, 0}}), dots = Dots({{3, 4}, {4, 3}});
    const GeoObject yard = Courtyard();
    const struct {
        const GeoSet& set;
        tagGeoPoint point;
        int mode;
        double distance;
        tagGeoPoint nearest;
    } cases[] = {
        {rect, {97, 46}, kToVertices, 5, {100, 50}},      {rect, {10, 25}, kToOutline, 10, {0, 25}},
        {rect, {50, 25}, kToOutline, 25, {50, 50}},       {rect, {10, 25}, kToArea, 0, {10, 25}},
        {rect, {103, -4}, kToArea, 5, {100, 0}},          {rect, {10, 25}, kToOutlineDirected, 10, {0, -50}},
        {rect, {-7, 25}, kToOutlineDirected, 7, {0, 50}}, {rect, {50, -2}, kToOutlineDirected, 2, {-100, 0}},
        {ring, {10, 25}, kToArea, 0, {10, 25}},           {ring, {10, 25}, kToOutline, 10, {0, 25}},
        {ring, {30, 58}, kToArea, 8, {30, 50}},           {ring, {30, 48}, kToOutlineDirected, 2, {100, 0}},
        {line, {30, 40}, kToVertices, 50, {0, 0}},        {line, {30, 40}, kToArea, 40, {30, 0}},
        {line, {104, 3}, kToOutline, 5, {100, 0}},        {dots, {0, 0}, kToArea, 5, {3, 4}},
        {dots, {0, 0}, kToOutlineDirected, 5, {0, 0}},    {yard, {50, 43}, kToOutline, 3, {50, 40}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        tagGeoPoint nearest{-1, -1};
        EXPECT_DOUBLE_EQ(test.set.DistanceToPoint(test.point, test.mode, &nearest), test.distance);
        EXPECT_EQ(nearest, test.nearest);
    }
    EXPECT_FALSE(GeoRect().IsNearPoint({0, 0}, 1e30));
    EXPECT_FALSE(line.IsNearPoint({30, 40}, 40));
    EXPECT_TRUE(line.IsNearPoint({30, 40}, 40.5));
}

TEST(Geometry, DistancesBetweenShapes) {
    const GeoRect rect(0, 0, 100, 50);
    EXPECT_EQ(rect.DistanceTo(GeoRect(103, 54, 200, 200), kToArea), 5);
    EXPECT_EQ(rect.DistanceTo(GeoRect(100, 50, 200, 200), kToArea), 0);
    EXPECT_EQ(rect.DistanceTo(GeoRect(20, 20, 30, 43), kToOutline), 7);
    EXPECT_EQ(rect.DistanceTo(GeoRect(3, 4, 30, 30), kToVertices), 5);
    EXPECT_EQ(rect.DistanceTo(Line({{-500, 59}, {500, 59}}), kToArea), 9);
    EXPECT_EQ(Box(0, 0, 10, 10).DistanceTo(Of({Dots({{99, 99}}), Line({{-500, 16}, {500, 16}})}), kToArea), 6);
    EXPECT_EQ(rect.DistanceTo(GeoObject(), kToArea), kNoDistance);
    EXPECT_EQ(Courtyard().DistanceTo(GeoComplex(kPartAnnotation, {{1, 1}}), kToArea), kNoDistance);
}

/// The letters of the relations that hold: Intersects, Contains, Within, Touches, Equal.
std::string Relations(const GeoSet& a, const GeoSet& b) {
    EXPECT_EQ(a.Intersects(b), b.Intersects(a));
    return std::string(a.Intersects(b) ? "I" : "") + (a.Contains(b) ? "C" : "") + (a.IsWithin(b) ? "W" : "") +
           (a.Touches(b) ? "T" : "") + (a.IsEqual(b) ? "E" : "");
}

TEST(Geometry, Relations) {
    const GeoComplex box = Box(0, 0, 100, 100);
    const GeoComplex road = Line({{0, 0}, {10, 0}, {20, 5}, {30, 0}});
    const GeoComplex horseshoe(kPartRing, {{0, 0}, {90, 0}, {90, 90}, {60, 90}, {60, 30}, {30, 30}, {30, 90}, {0, 90}});
    EXPECT_EQ(Relations(box, box), "ICWE");
    EXPECT_EQ(Relations(box, Box(10, 10, 20, 20)), "IC");
    EXPECT_EQ(Relations(box, Box(50, 50, 150, 150)), "I");
    EXPECT_EQ(Relations(box, Box(100, 0, 150, 100)), "IT");
    EXPECT_EQ(Relations(box, Box(101, 0, 150, 150)), "");
    EXPECT_EQ(Relations(box, GeoRect(10, 10, 20, 20)), "IC");
    EXPECT_EQ(Relations(box, GeoRect(0, 0, 100, 100)), "IW");
    EXPECT_EQ(Relations(box, Line({{-50, 50}, {150, 60}})), "I");
    EXPECT_EQ(Relations(box, Line({{100, 100}, {150, 160}})), "IT");
    EXPECT_EQ(Relations(box, Dots({{5, 5}, {500, 5}})), "I");
    EXPECT_EQ(Relations(box, GeoComplex(kPartAnnotation, {{5, 5}, {9, 9}})), "");
    EXPECT_EQ(Relations(GeoRect(0, 0, 20, 20), GeoComplex(kPartAnnotation, {{5, 5}, {9, 9}})), "");
    EXPECT_EQ(Relations(horseshoe, Line({{10, 80}, {80, 80}})), "I");
    EXPECT_EQ(Relations(horseshoe, GeoRect(40, 40, 50, 50)), "");
    EXPECT_EQ(Relations(road, Line({{20, 5}, {10, 0}})), "IC");
    EXPECT_EQ(Relations(road, Line({{10, 0}, {30, 0}})), "IT");
    EXPECT_EQ(Relations(road, Dots({{30, 0}})), "ICT");
    EXPECT_EQ(Relations(Line({{0, 0}, {100, 100}}), GeoRect(60, 0, 90, 30)), "");
    EXPECT_EQ(Relations(Line({{0, 0}, {100, 100}}), GeoRect(40, 0, 45, 99)), "I");
    EXPECT_EQ(Relations(Courtyard(), Box(10, 10, 20, 20)), "IC");
    EXPECT_EQ(Relations(Courtyard(), Of({Box(10, 10, 20, 20), Dots({{90, 90}})})), "IC");
    EXPECT_FALSE(Courtyard().Contains(Box(45, 45, 55, 55)));
    EXPECT_FALSE(Courtyard().Contains(Box(30, 30, 70, 70)));
    EXPECT_EQ(Relations(Courtyard(), Box(-5, -5, 200, 200)), "IW");
    EXPECT_EQ(Relations(Courtyard(), GeoObject()), "");
}

TEST(GeoComplex, RingsAreClosedAndOriented) {
    const Points triangle{{0, 0}, {0, 10}, {10, 0}};
    GeoComplex ring(kPartRing, triangle);
    EXPECT_EQ(ring.GetPoints(), (Points{{0, 0}, {0, 10}, {10, 0}, {0, 0}}));
    EXPECT_EQ(ring.GetArea(), 50);
    EXPECT_EQ(ring.GetOrientation(), kOuterRing);
    EXPECT_EQ(GeoComplex(kPartRing, triangle, kHoleRing).GetArea(), -50);
    EXPECT_EQ(Courtyard().GetArea(), 9600);
    EXPECT_EQ(Courtyard().GetPerimeter(), 480);

    GeoComplex line = Line(triangle);
    line.SetType(kPartRing);
    EXPECT_EQ(line.GetPoints(), ring.GetPoints());

    GeoMatrix mirror;
    mirror.SetMatrix(-0.5, 0, 0, 1, 10, -5);
    ring.Transform(mirror, false);
    EXPECT_EQ(ring.GetArea(), 25);
    EXPECT_EQ(Corners(ring), (std::array{5, -5, 10, 5}));
    ring.Transform(mirror, true);
    EXPECT_EQ(ring.GetPoints(), line.GetPoints());
}

TEST(GeoObject, PartsComeAndGo) {
    GeoObject object = Of({Dots({{0, 0}}), Dots({{1, 1}}), Dots({{2, 2}})});
    EXPECT_EQ(object.AddPart(GeoComplex()), -1);
    EXPECT_TRUE(object.RemovePart(3).IsEmpty());
    EXPECT_EQ(object.RemovePart(0).GetPoints(), (Points{{0, 0}}));
    EXPECT_EQ(object.GetPart(0).GetPoints(), (Points{{2, 2}}));
    EXPECT_EQ(Corners(object), (std::array{1, 1, 2, 2}));

    object.SetHeight(30);
    GeoObject copy;
    copy = object;
    EXPECT_EQ(copy.GetHeight(), 30);
}

TEST(GeoObject, HitsKnowHoles) {
    const GeoObject yard = Courtyard();
    EXPECT_EQ(yard.HitTestPart({10, 10}, 2, false, false), 1);
    EXPECT_EQ(yard.HitTestPart({50, 50}, 2, false, false), 0);
    EXPECT_EQ(yard.HitTestPart({50, 50}, 2, false, true), 1);
    EXPECT_EQ(yard.HitTestPart({10, 10}, 2, true, false), 0);
    EXPECT_EQ(yard.HitTestPart({50, 42}, 2, true, false), -2);
    EXPECT_EQ(Of({Dots({{500, 0}}), Line({{0, 0}, {100, 0}})}).HitTestPart({50, 2}, 2, false, false), 2);
    EXPECT_TRUE(yard.IsPointInArea({10, 10}));
    EXPECT_FALSE(yard.IsPointInArea({50, 50}));
}

std::vector<std::uint8_t> Serialized(const GeoSet& set) {
    std::vector<std::uint8_t> bytes(set.GetSerializedSize());
    EXPECT_EQ(set.Serialize(bytes.data()), bytes.data() + bytes.size());
    return bytes;
}

TEST(GeoObject, SerialisesWithinTheLimitsOfTheForm) {
    EXPECT_EQ(Serialized(Of({Dots({{3, 4}})})),
              (std::vector<std::uint8_t>{0, 0, 1, 0, 0, 0, 3, 0, 0, 0, 4, 0, 0, 0, 3, 0, 0, 0,
                                         4, 0, 0, 0, 0, 0, 0, 0, 1, 0, 3, 0, 0, 0, 4, 0, 0, 0}));
    GeoObject object = Courtyard();
    object.SetText(std::wstring(32764, L'ы'));
    ASSERT_EQ(object.GetAttributeBytes().size(), 65535u);
    const auto bytes = Serialized(object);
    GeoObject read;
    EXPECT_EQ(read.Deserialize(bytes), bytes.data() + bytes.size());
    EXPECT_TRUE(Testing::ShapeText(&read) == Testing::ShapeText(&object));
    EXPECT_EQ(Corners(read), Corners(object));

    EXPECT_THROW(read.Deserialize(std::span(bytes).first(bytes.size() - 1)), jqcmp::JqException);
    EXPECT_THROW(Serialized(Dots(Points(32768))), jqcmp::JqException);
    read.Deserialize(Serialized(GeoObject()));
    EXPECT_EQ(Corners(read), (std::array{0, 0, 0, 0}));
}

TEST(Chains, PointInPolygonCountsVerticesOnOneSide) {
    const Points triangle{{0, 10}, {10, 0}, {20, 10}};
    const Points diamond{{0, 10}, {10, 0}, {20, 10}, {10, 20}, {0, 10}};
    EXPECT_FALSE(PointInPolygon({5, 0}, triangle));
    EXPECT_FALSE(PointInPolygon({15, 0}, triangle));
    EXPECT_TRUE(PointInPolygon({10, 0}, triangle));
    EXPECT_TRUE(PointInPolygon({10, 5}, triangle));
    EXPECT_TRUE(PointInPolygon({15, 10}, diamond));
    EXPECT_FALSE(PointInPolygon({25, 10}, diamond));
    EXPECT_FALSE(PointInPolygon({2, 2}, diamond));
}

TEST(Chains, SegmentsOwnTheirStartOnly) {
    const struct {
        GeoSegment p, q;
        std::optional<tagGeoPoint> crossing;
    } cases[] = {
        {{{0, 0}, {5, 5}}, {{0, 5}, {5, 0}}, {{3, 3}}},   {{{-10, -10}, {0, 0}}, {{-10, 0}, {0, -10}}, {{-5, -5}}},
        {{{0, 0}, {49, 1}}, {{1, -9}, {1, 9}}, {{1, 0}}}, {{{0, 0}, {5, 5}}, {{0, 0}, {9, 9}}, {{0, 0}}},
        {{{0, 0}, {9, 0}}, {{4, 0}, {4, 9}}, {{4, 0}}},   {{{0, 0}, {9, 0}}, {{4, 9}, {4, 0}}, {}},
        {{{0, 0}, {5, 5}}, {{5, 5}, {9, 0}}, {}},         {{{0, 0}, {5, 5}}, {{1, 1}, {9, 9}}, {}},
        {{{0, 0}, {0, 0}}, {{0, 0}, {9, 9}}, {}},
    };
    for (const auto& test : cases) {
        tagGeoPoint point{};
        EXPECT_EQ(SegmentIntersection(test.p, test.q, &point) ? std::optional(point) : std::nullopt, test.crossing)
            << &test - cases;
    }
}

TEST(Chains, NearestSegmentAndCrossingsAreNumberedByTheirEnds) {
    const Points zigzag{{0, 0}, {10, 10}, {20, 0}, {30, 10}, {40, 0}};
    tagGeoPoint nearest{}, vector{};
    int segment = 0;
    EXPECT_EQ(DistanceToPolyline(zigzag, {20, -3}, &nearest, &vector, &segment), 3);
    EXPECT_EQ(segment, 2);
    EXPECT_EQ(vector, (tagGeoPoint{10, -10}));
    EXPECT_EQ(DistanceToPolyline(Points{{3, 4}}, {0, 0}, &nearest, &vector, &segment), 5);
    EXPECT_EQ(segment, 1);
    EXPECT_EQ(vector, tagGeoPoint{});

    const auto crossings = FindCrossings(zigzag, Points{{-5, 4}, {22, 4}, {50, 4}});
    ASSERT_EQ(crossings.size(), 4u);
    EXPECT_EQ(crossings[2].point, (tagGeoPoint{24, 4}));
    EXPECT_EQ(crossings[2].places[0].segment, 3);
    EXPECT_EQ(crossings[2].places[0].distance, 8);
    EXPECT_EQ(crossings[2].places[1].segment, 2);
}

TEST(Geometry, TheWholeRangeOfCoordinatesWorks) {
    const GeoComplex world = Box(INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX);
    const GeoComplex diagonal = Line({{INT32_MIN, INT32_MIN}, {INT32_MAX, INT32_MAX}});
    EXPECT_DOUBLE_EQ(world.GetArea(), 4294967295.0 * 4294967295.0);
    EXPECT_DOUBLE_EQ(world.GetBounds().GetArea(), world.GetArea());
    EXPECT_TRUE(world.ContainsPoint({0, 0}));
    EXPECT_TRUE(diagonal.Intersects(Line({{INT32_MIN, INT32_MAX}, {INT32_MAX, INT32_MIN}})));
    EXPECT_NEAR(diagonal.DistanceToPoint({10, -10}, kToOutline), std::sqrt(200), 1e-9);
    EXPECT_EQ(ComputePartPoint(diagonal), (tagGeoPoint{-1, -1}));
    EXPECT_EQ(GeoObject(world).HitTestPart({INT32_MAX, 0}, 5, true, false), 1);
    EXPECT_EQ(PointPerp({INT32_MIN, 1}), (tagGeoPoint{1, INT32_MAX}));
    EXPECT_EQ(PointScale({3, -3}, 1e30), (tagGeoPoint{INT32_MAX, INT32_MIN}));
}

TEST(RepresentativePoint, LiesOnItsShape) {
    const GeoComplex horseshoe(kPartRing, {{0, 0}, {80, 0}, {80, 90}, {50, 90}, {50, 30}, {30, 30}, {30, 70}, {0, 70}});
    const std::pair<GeoComplex, tagGeoPoint> cases[] = {
        {Line({{0, 0}, {5, -5}}), {2, -3}}, {Line({{0, 0}, {10, 0}, {10, 0}, {10, 30}}), {10, 10}},
        {Line({{4, 4}, {4, 4}}), {4, 4}},   {horseshoe, {60, 45}},
        {Dots({{9, 1}, {2, 7}}), {2, 1}},
    };
    for (const auto& [part, point] : cases)
        EXPECT_EQ(ComputePartPoint(part), point);

    GeoObject object = Of({Dots({{1, 5}}), Dots({{2, 1}}), Dots({{3, 9}})});
    EXPECT_EQ(ObjectRepresentativePoint(object), (tagGeoPoint{1, 5}));
    object.GetAttributes().SetNumber(kTagLabelOffset, tagGeoPoint{10, 20});
    EXPECT_EQ(ObjectRepresentativePoint(object), (tagGeoPoint{11, 21}));
}

} // namespace
} // namespace jqMap
