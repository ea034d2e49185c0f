#include "api/map/VeskCoordinateTransformation.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "city/MapGeography.h"

#include <gtest/gtest.h>

namespace {

using namespace VeskCore;
using namespace VeskUtil;
using Geo = IMapCoordinateTransformationGeo;
using Utm = IMapCoordinateTransformationUTM;

constexpr const char* kZone37 = R"(PROJCS["WGS_1984_UTM_Zone_37N",SPHEROID["WGS_1984",6378137.0,298.257223563]])";

ComPtr<Geo> Make(const char* projection, std::uint32_t unitsPerMetre = 10) {
    VeskData::map_reference reference;
    reference.text = projection;
    reference.numbers = {unitsPerMetre, 10, 1000, 2000};
    return CreateCoordinateTransformation(MapGeography(reference, {0, 0, 1, 1}));
}

void ExpectAt(const ComPtr<IMapPoint>& point, double x, double y, double error) {
    EXPECT_NEAR(Ask(point, &IMapPoint::get_X), x, error);
    EXPECT_NEAR(Ask(point, &IMapPoint::get_Y), y, error);
}

TEST(VeskCoordinateTransformation, ConvertsWithoutRounding) {
    const ComPtr<Geo> geo = Make(kZone37);
    const ComPtr<Utm> utm = geo.As<Utm>();
    EXPECT_EQ(Ask(utm, &Utm::get_Zone), L"37N");
    ExpectAt(Ask(utm, &Utm::LocalToUTM, MakeMapPoint(1010.5, 2020)), 1.05, 2, 1e-9);
    ExpectAt(Ask(utm, &Utm::UTMToLocal, MakeMapPoint(1.05, 2)), 1010.5, 2020, 1e-9);

    // The zone's central meridian meets the equator at an easting of 500 km.
    ExpectAt(Ask(geo, &Geo::GeoToLocal, MakeMapPoint(39 + 360, 0)), 5'001'000, 2000, 1e-3);
    const auto local = Ask(geo, &Geo::GeoToLocal, MakeMapPoint(37.6173, 55.7558));
    ExpectAt(Ask(geo, &Geo::LocalToGeo, local), 37.6173, 55.7558, 1e-7);
}

TEST(VeskCoordinateTransformation, RefusesWhatIsNotOnTheEarth) {
    const ComPtr<Geo> geo = Make(kZone37);
    ComPtr<IMapPoint> result;
    EXPECT_EQ(geo->GeoToLocal(MakeMapPoint(39, 91).Get(), result.Receive()), E_INVALIDARG);
    EXPECT_EQ(geo->GeoToLocal(nullptr, result.Receive()), E_INVALIDARG);
    EXPECT_EQ(geo->LocalToGeo(MakeMapPoint(2e9, 6e7).Get(), result.Receive()), E_FAIL);

    EXPECT_FALSE(Make(kZone37, 0));
    EXPECT_FALSE(Make("no projection"));
}

} // namespace
