#pragma once

#include <string_view>

namespace jqMap {

/// A zone of the Universal Transverse Mercator projection on an ellipsoid. Angles are radians, distances metres.
class ProjectionParameters {
public:
    /// Reads a well-known text with a PROJCS name that ends like "_37N" and a SPHEROID entry.
    /// Throws std::runtime_error "Invalid format!" otherwise.
    explicit ProjectionParameters(std::string_view text);

    double UtmEasting(double longitude, double latitude) const;
    double UtmNorthing(double longitude, double latitude) const;
    double UtmToLatitude(double easting, double northing) const;
    double UtmToLongitude(double easting, double northing) const;

    /// The distance from the equator along a meridian.
    double MeridianArc(double latitude) const;
    double FootpointMu(double northing) const;
    /// The latitude on the central meridian that has this northing.
    double FootpointLatitude(double northing) const;

    double semiMajorAxis = 0;
    double semiMinorAxis = 0;
    double flattening = 0;
    double eccentricitySquared = 0;
    double secondEccentricitySquared = 0;
    int zone = 0;
    double centralMeridian = 0;
    double falseNorthing = 0;
    bool southern = false;

private:
    void SetSpheroid(double axis, double inverseFlattening);
    void SetZone(std::string_view projectionName);
};

} // namespace jqMap
