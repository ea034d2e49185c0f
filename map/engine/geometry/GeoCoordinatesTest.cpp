#include "map/engine/geometry/GeoCoordinates.h"

#include "core/Exceptions.h"
#include "map/engine/data/testing/ErrorText.h"
#include "map/engine/geometry/ProjectionParameters.h"

#include <gtest/gtest.h>

#include <numbers>

namespace jqMap {
namespace {

constexpr double kDegree = std::numbers::pi / 180;

TEST(GeoCoordinates, FormatsWithCarry) {
    EXPECT_EQ(FormatDMS(55.5, L"с", L"ю"), L"55°30'00.00''с");
    EXPECT_EQ(FormatDMS(-37.999999, L"в", L"з"), L"38°00'00.00''з");
    EXPECT_EQ((GeoCoordinates{-5.0625, 137.6172}.Format()), L"5°03'45.00''ю; 137°37'01.92''в");
}

TEST(GeoCoordinates, ReadsWhatUsersType) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"55°45'20.5''N 37°37'00''E", L"55°45'20.50''с; 37°37'00.00''в"},
        {L"55° 45′ с.ш.; 37° 37′ в.д.", L"55°45'00.00''с; 37°37'00.00''в"},
        {L"+55°45' -37°37'", L"55°45'00.00''с; 37°37'00.00''з"},
        {L" 55°45'20,5''Ю|137°37′9″w ", L"55°45'20.50''ю; 137°37'09.00''з"},
        {L"-90°00's 180°0'", L"90°00'00.00''ю; 180°00'00.00''в"},
    };
    for (const auto& [typed, shown] : cases) {
        EXPECT_EQ(GeoCoordinates::Parse(typed).Format(), shown);
        EXPECT_EQ(GeoCoordinates::Parse(shown).Format(), shown);
    }
    EXPECT_TRUE(IsDMSText(L"91°00' 10°00'"));
    EXPECT_FALSE(IsDMSText(L"Ленина 55"));
    EXPECT_FALSE(IsDMSText(L"55°45'" + std::wstring(5000, L' ') + L"x"));
}

TEST(GeoCoordinates, TellsWhyATextIsWrong) {
    const std::pair<const wchar_t*, const char*> cases[] = {
        {L"+55°45'-37°37'", "incorrect DMS format"},
        {L"55°45''' 37°37'", "incorrect DMS format"},
        {L"-55°45'N 37°37'", "hemisphere sign not equivalent with hemisphere letter"},
        {L"91°00' 10°00'", "degrees' value is out of range"},
        {L"10°00' 180°01'", "degrees' value is out of range"},
        {L"55°60' 10°00'", "minutes' value is out of range"},
        {L"55°10' 10°00'60''", "seconds' value is out of range"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(Testing::ErrorText<tstd::umsgexception>([&] { GeoCoordinates::Parse(test.first); }), test.second);
}

TEST(GeoCoordinates, MapBoundsHoldForEitherDirectionOfY) {
    for (const int direction : {1, -1}) {
        const auto toGeo = [=](tagGeoPoint p) {
            return GeoCoordinates{55 + direction * p.y / 100.0, 37 + p.x / 100.0};
        };
        const auto toMap = [=](GeoCoordinates c) {
            return tagGeoPoint{int((c.longitude - 37) * 100), int((c.latitude - 55) * 100 * direction)};
        };
        const GeoBounds bounds = GeoCoordinates::GetMapGeoBounds({0, -50, 100, 50}, toGeo);
        EXPECT_TRUE((GeoCoordinates{54.5, 38}.IsInsideMap(bounds)));
        EXPECT_FALSE((GeoCoordinates{55.6, 37.5}.IsInsideMap(bounds)));
        EXPECT_EQ((GeoCoordinates{55.25, 37.5}.ToMapPoint(bounds, toMap)), (tagGeoPoint{50, 25 * direction}));
        EXPECT_EQ((GeoCoordinates{-80, 170}.ToMapPoint(bounds, toMap)), (tagGeoPoint{300, -250 * direction}));
        EXPECT_EQ(GeoCoordinates().ToMapPoint(bounds, nullptr), (tagGeoPoint{kNoCoordinate, kNoCoordinate}));
    }
}

TEST(Projection, MatchesPublishedValues) {
    // The worked example of the USGS manual: 40°30' N, 73°30' W on the Clarke 1866 ellipsoid.
    const ProjectionParameters utm(R"(PROJCS["NAD 27_18N",GEOGCS[SPHEROID["Clarke 1866", 6378206.4,294.9786982]]])");
    EXPECT_EQ(utm.zone, 18);
    EXPECT_NEAR(utm.UtmEasting(-73.5 * kDegree, 40.5 * kDegree), 627106.5, 0.1);
    EXPECT_NEAR(utm.UtmNorthing(-73.5 * kDegree, 40.5 * kDegree), 4484124.4, 0.1);
    EXPECT_NEAR(utm.UtmToLatitude(627106.5, 4484124.4) / kDegree, 40.5, 1e-6);
    EXPECT_NEAR(utm.UtmToLongitude(627106.5, 4484124.4) / kDegree, -73.5, 1e-6);

    const ProjectionParameters south("SPHEROID[WGS_1984,6378137.0,298.257223563] PROJCS[UTM_Zone_37S]");
    EXPECT_NEAR(south.UtmNorthing(39 * kDegree, -kDegree), 9889469.84, 0.01);
    EXPECT_NEAR(south.UtmToLatitude(500000, 9889469.84) / kDegree, -1, 1e-6);
}

TEST(Projection, NeedsAZoneAndASpheroid) {
    for (const char* text : {"", "SPHEROID[a,1,2]", "SPHEROID[a,1,2] SPHEROID[a,1,2]", "PROJCS[a_5N] PROJCS[a_5N]",
                             "PROJCS[a_61N] SPHEROID[a,1,2]", "PROJCS[a] SPHEROID[a,1,2]", "PROJCS[a_5N] SPHEROID[a,1"})
        EXPECT_EQ(Testing::ErrorText<std::exception>([&] { ProjectionParameters{text}; }), "Invalid format!") << text;
}

} // namespace
} // namespace jqMap
