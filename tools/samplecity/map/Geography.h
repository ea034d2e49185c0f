#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <string_view>

// Where the made-up cities lie on the earth.

namespace SampleCity {

constexpr std::string_view kProjection =
    R"(PROJCS["WGS_1984_UTM_Zone_37N",GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",)"
    R"(SPHEROID["WGS_1984",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]],)"
    R"(PROJECTION["Transverse_Mercator"],PARAMETER["False_Easting",500000.0],PARAMETER["False_Northing",0.0],)"
    R"(PARAMETER["Central_Meridian",39.0],PARAMETER["Scale_Factor",0.9996],PARAMETER["Latitude_Of_Origin",0.0],)"
    R"(UNIT["Meter",1.0]])";

/// Map units for a metre, and where the map's point (0, 0) lies in the zone, in metres.
constexpr std::int32_t kScale = 100;
constexpr std::int32_t kEasting = 470'000;
constexpr std::int32_t kNorthing = 6'560'000;

/// In degrees.
struct GeoPlace {
    double longitude = 0;
    double latitude = 0;
};

GeoPlace PlaceOnEarth(Point point);

} // namespace SampleCity
