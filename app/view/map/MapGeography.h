#pragma once

#include "data/format/data_file_options.h"
#include "map/engine/geometry/GeoCoordinates.h"
#include "map/engine/geometry/ProjectionParameters.h"

#include <optional>

/// Where a city's map lies on the earth. A city need not say: its map then has no transformation.
class MapGeography {
public:
    /// The reference holds the projection text, then map units per metre and the map point of UTM (0, 0), x before y.
    MapGeography(const VeskData::map_reference& reference, const jqMap::GeoRect& fullExtent);

    bool HasTransformation() const { return m_projection.has_value(); }

    /// Raises tstd::umsgexception without a transformation, and for a point beyond the earth.
    jqMap::GeoCoordinates MapPointToGeo(jqMap::tagGeoPoint point) const;
    /// Nothing without a transformation; raises like MapPointToGeo.
    std::optional<jqMap::GeoBounds> GetMapGeoBounds() const;
    bool IsInsideMap(const jqMap::GeoCoordinates& place) const;
    /// Both coordinates are kNoCoordinate on any failure.
    jqMap::tagGeoPoint ToMapPoint(const jqMap::GeoCoordinates& place) const;

    /// Latitude and longitude; without a transformation "x;y" in map units.
    std::wstring FormatLocationCoordinates(jqMap::tagGeoPoint point) const;

private:
    jqMap::tagGeoPoint GeoToLocal(const jqMap::GeoCoordinates& place) const;

    std::optional<jqMap::ProjectionParameters> m_projection;
    jqMap::tagGeoPoint m_unitsPerMetre;
    jqMap::tagGeoPoint m_origin;
    jqMap::GeoRect m_fullExtent;
};
