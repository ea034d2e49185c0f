#include "city/MapGeography.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"

#include <numbers>

using namespace jqMap;

namespace {

constexpr double kDegree = std::numbers::pi / 180;
constexpr tagGeoPoint kNoPoint{kNoCoordinate, kNoCoordinate};

tagGeoPoint SignedPair(std::uint32_t x, std::uint32_t y) {
    return {static_cast<std::int32_t>(x), static_cast<std::int32_t>(y)};
}

[[noreturn]] void Fail() {
    throw tstd::umsgexception(L"transformation was failed");
}

} // namespace

MapGeography::MapGeography(const VeskData::map_reference& reference, const GeoRect& fullExtent)
    : m_unitsPerMetre(SignedPair(reference.numbers[0], reference.numbers[1])),
      m_origin(SignedPair(reference.numbers[2], reference.numbers[3])), m_fullExtent(fullExtent) {
    if (reference.text.empty() || m_unitsPerMetre.x == 0 || m_unitsPerMetre.y == 0)
        return;
    try {
        m_projection.emplace(reference.text);
    } catch (const std::runtime_error& error) {
        VeskLog::Log<VeskLog::lvl::ERROR>(L"MapGeography") << "can't read the projection: " << error.what();
    }
}

void MapGeography::RequireTransformation() const {
    if (!m_projection)
        Fail();
}

const ProjectionParameters& MapGeography::GetProjection() const {
    RequireTransformation();
    return *m_projection;
}

MapGeography::PlanePoint MapGeography::LocalToUTM(PlanePoint local) const {
    RequireTransformation();
    return {(local.x - m_origin.x) / m_unitsPerMetre.x, (local.y - m_origin.y) / m_unitsPerMetre.y};
}

MapGeography::PlanePoint MapGeography::UTMToLocal(PlanePoint utm) const {
    RequireTransformation();
    return {utm.x * m_unitsPerMetre.x + m_origin.x, utm.y * m_unitsPerMetre.y + m_origin.y};
}

GeoCoordinates MapGeography::LocalToGeo(PlanePoint local) const {
    const auto [easting, northing] = LocalToUTM(local);
    const GeoCoordinates place{m_projection->UtmToLatitude(easting, northing) / kDegree,
                               m_projection->UtmToLongitude(easting, northing) / kDegree};
    if (!(std::abs(place.latitude) <= 90 && std::abs(place.longitude) <= 180))
        Fail();
    return place;
}

MapGeography::PlanePoint MapGeography::GeoToLocal(const GeoCoordinates& place) const {
    const ProjectionParameters& projection = GetProjection();
    if (!(std::abs(place.latitude) <= 90))
        Fail();
    const double latitude = place.latitude * kDegree;
    const double longitude = std::remainder(place.longitude, 360) * kDegree;
    return UTMToLocal({projection.UtmEasting(longitude, latitude), projection.UtmNorthing(longitude, latitude)});
}

GeoCoordinates MapGeography::MapPointToGeo(tagGeoPoint point) const {
    return LocalToGeo({double(point.x), double(point.y)});
}

std::optional<GeoBounds> MapGeography::GetMapGeoBounds() const {
    if (!m_projection)
        return std::nullopt;
    return GeoCoordinates::GetMapGeoBounds(m_fullExtent, [this](tagGeoPoint point) { return MapPointToGeo(point); });
}

bool MapGeography::IsInsideMap(const GeoCoordinates& place) const {
    const auto bounds = GetMapGeoBounds();
    return bounds && place.IsInsideMap(*bounds);
}

tagGeoPoint MapGeography::ToMapPoint(const GeoCoordinates& place) const try {
    const auto bounds = GetMapGeoBounds();
    const auto toMap = [this](GeoCoordinates near) {
        const PlanePoint local = GeoToLocal(near);
        return tagGeoPoint{ToCoordinate(local.x), ToCoordinate(local.y)};
    };
    return bounds ? place.ToMapPoint(*bounds, toMap) : kNoPoint;
} catch (const tstd::umsgexception&) {
    return kNoPoint;
}

std::wstring MapGeography::FormatLocationCoordinates(tagGeoPoint point) const {
    return m_projection ? MapPointToGeo(point).Format() : std::to_wstring(point.x) + L";" + std::to_wstring(point.y);
}
