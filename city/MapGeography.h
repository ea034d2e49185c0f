#pragma once

#include "data/format/data_file_options.h"
#include "map/engine/geometry/GeoCoordinates.h"
#include "map/engine/geometry/ProjectionParameters.h"

#include <optional>

/// Where a city's map lies on the earth. A city need not say: its map then has no transformation.
class MapGeography {
public:
    /// In map units or in metres of the UTM zone, not rounded.
    struct PlanePoint {
        double x = 0;
        double y = 0;
    };

    /// The reference holds the projection text, then map units per metre and the map point of UTM (0, 0), x before y.
    MapGeography(const VeskData::map_reference& reference, const jqMap::GeoRect& fullExtent);

    bool HasTransformation() const { return m_projection.has_value(); }

    // These raise tstd::umsgexception without a transformation, and for a place beyond the earth.

    const jqMap::ProjectionParameters& GetProjection() const;
    PlanePoint LocalToUTM(PlanePoint local) const;
    PlanePoint UTMToLocal(PlanePoint utm) const;
    jqMap::GeoCoordinates LocalToGeo(PlanePoint local) const;
    PlanePoint GeoToLocal(const jqMap::GeoCoordinates& place) const;
    jqMap::GeoCoordinates MapPointToGeo(jqMap::tagGeoPoint point) const;

    /// Nothing without a transformation; raises like MapPointToGeo.
    std::optional<jqMap::GeoBounds> GetMapGeoBounds() const;
    bool IsInsideMap(const jqMap::GeoCoordinates& place) const;
    /// Both coordinates are kNoCoordinate on any failure.
    jqMap::tagGeoPoint ToMapPoint(const jqMap::GeoCoordinates& place) const;

    /// Latitude and longitude; without a transformation "x;y" in map units.
    std::wstring FormatLocationCoordinates(jqMap::tagGeoPoint point) const;

private:
    void RequireTransformation() const;

    std::optional<jqMap::ProjectionParameters> m_projection;
    jqMap::tagGeoPoint m_unitsPerMetre;
    jqMap::tagGeoPoint m_origin;
    jqMap::GeoRect m_fullExtent;
};
