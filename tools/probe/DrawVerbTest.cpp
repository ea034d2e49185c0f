#include "city/City.h"
#include "core/text/Utf8.h"
#include "map/engine/geometry/RepresentativePoint.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "testing/TestFiles.h"
#include "tools/probe/testing/Pixels.h"
#include "tools/probe/testing/Questions.h"

#include <gmock/gmock.h>

namespace Probe {
namespace {

using namespace jqMap;
using testing::HasSubstr;

constexpr SIZE kSize{900, 600};

struct Drawing {
    Pixels pixels;
    GeoRect shown;
};

Drawing Draw(tagGeoPoint centre, int scale, bool antialias = false) {
    const std::string path = Testing::ScratchFolder() / "map.png";
    std::ostringstream question;
    question << "draw --size " << kSize.cx << 'x' << kSize.cy << " --center " << centre.x << ',' << centre.y
             << " --scale " << scale << (antialias ? " --antialias " : " ") << path;
    const std::string answer = Ask(Testing::SampleTownPath(), question.str());
    GeoRect shown;
    if (std::sscanf(answer.c_str(), "scale %*d rect %d,%d,%d,%d", &shown.x1, &shown.y1, &shown.x2, &shown.y2) != 4)
        throw std::runtime_error(answer);
    return {Pixels::Load(path), shown};
}

tagGeoPoint TownCentre() {
    City city(Utf8ToWide(Testing::SampleTownPath().string()));
    return ObjectRepresentativePoint(*city.GetMapProject().GetLayerByName("UMLRCITY")->GetObject(1));
}

/// No fill or casing of the sample map is as dark as the middle of its letters.
bool IsInk(COLORREF colour) {
    return GetRValue(colour) + GetGValue(colour) + GetBValue(colour) < 3 * 0x80;
}

/// Rounding may move a letter by a pixel, and then shades it differently.
bool HasInkNear(const Pixels& pixels, int x, int y) {
    for (int dy = -2; dy <= 2; ++dy)
        for (int dx = -2; dx <= 2; ++dx)
            if (const COLORREF colour = pixels.At(x + dx, y + dy);
                GetRValue(colour) + GetGValue(colour) + GetBValue(colour) < 3 * 0xB0)
                return true;
    return false;
}

struct InkCount {
    int all = 0;
    int missing = 0;
};

/// Of the first drawing's ink in the part of the map that both show, up to the edges of the windows.
InkCount CompareInk(const Drawing& first, const Drawing& second) {
    const double unitsPerPixel = double(first.shown.SpanX()) / kSize.cx;
    const int dx = std::lround((first.shown.x1 - second.shown.x1) / unitsPerPixel);
    const int dy = std::lround((first.shown.y1 - second.shown.y1) / unitsPerPixel);
    InkCount ink;
    for (int y = std::max(0, -dy) + 2; y < kSize.cy - std::max(0, dy) - 2; ++y) {
        for (int x = std::max(0, -dx) + 2; x < kSize.cx - std::max(0, dx) - 2; ++x) {
            if (!IsInk(first.pixels.At(x, y)))
                continue;
            ++ink.all;
            ink.missing += !HasInkNear(second.pixels, x + dx, y + dy);
        }
    }
    return ink;
}

class Panning : public testing::TestWithParam<int> {};

TEST_P(Panning, LeavesEveryNameInItsPlace) {
    const int scale = GetParam();
    const bool antialias = scale == 5000;
    tagGeoPoint centre = TownCentre();
    Drawing before = Draw(centre, scale, antialias);
    const int across = before.shown.SpanX() / 3, down = before.shown.SpanY() / 3;
    for (const tagGeoPoint step : {tagGeoPoint{across, 0}, {-across, down}, {-across, -down}, {across / 2, -down}}) {
        centre = PointAdd(centre, step);
        const Drawing after = Draw(centre, scale, antialias);
        for (const InkCount ink : {CompareInk(before, after), CompareInk(after, before)}) {
            EXPECT_GT(ink.all, 100);
            EXPECT_EQ(ink.missing, 0) << "on the way to " << centre.x << ',' << centre.y;
        }
        before = after;
    }
}

INSTANTIATE_TEST_SUITE_P(DrawVerb, Panning, testing::Values(1400, 3000, 5000, 10000, 20000));

TEST(DrawVerb, RefusesWhatItCannotDraw) {
    const std::string town = Testing::SampleTownPath();
    EXPECT_THAT(Ask(town, "draw --size 0x10 out.png"), HasSubstr("a side is 1 to"));
    EXPECT_THAT(Ask(town, "draw --scale 0 out.png"), HasSubstr("positive"));
    EXPECT_THAT(Ask(town, "draw --size 9x9 /nowhere/out.png"), HasSubstr("can't write"));
}

TEST(ShapeVerb, PrintsFieldsAndParts) {
    const std::string town = Testing::SampleTownPath();
    EXPECT_THAT(Ask(town, "shape UMLRCITY 1"),
                testing::AllOf(testing::StartsWith("name\tОльховец\nOID\t1\nlayer\t1\n"), HasSubstr("part\tring\t")));
    EXPECT_THAT(Ask(town, "shape UMLRHOUS 999999"), HasSubstr("no such object"));
    EXPECT_THAT(Ask(town, "shape NOWHERE 1"), HasSubstr("no table NOWHERE"));
}

} // namespace
} // namespace Probe
