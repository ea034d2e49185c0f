#include "api/map/VeskCoordinateTransformation.h"

#include "api/util/ApiCall.h"
#include "api/util/values/Geometry.h"
#include "city/MapGeography.h"
#include "platform/objects/Object.h"

using namespace VeskCore;

namespace VeskUtil {
namespace {

using PlanePoint = MapGeography::PlanePoint;

constexpr const wchar_t* kSpheroid = L"WGS1984";
constexpr double kPoleLatitude = 90;

template <class Conversion>
HRESULT Convert(IMapPoint* source, IMapPoint** result, Conversion convert) {
    return ApiResult(result, [&] {
        RequireArgument(source);
        const double y = Ask(source, &IMapPoint::get_Y);
        const PlanePoint converted = convert(PlanePoint{Ask(source, &IMapPoint::get_X), y});
        return MakeMapPoint(converted.x, converted.y);
    });
}

class VeskCoordinateTransformation final
    : public Object<IMapCoordinateTransformationGeo, IMapCoordinateTransformationUTM> {
public:
    explicit VeskCoordinateTransformation(const MapGeography& geography) : m_geography(geography) {}

    HRESULT LocalToGeo(IMapPoint* local, IMapPoint** geo) override {
        return Convert(local, geo, [&](PlanePoint point) {
            const jqMap::GeoCoordinates place = m_geography.LocalToGeo(point);
            return PlanePoint{place.longitude, place.latitude};
        });
    }

    HRESULT GeoToLocal(IMapPoint* geo, IMapPoint** local) override {
        return Convert(geo, local, [&](PlanePoint place) {
            RequireArgument(std::abs(place.y) <= kPoleLatitude);
            return m_geography.GeoToLocal({.latitude = place.y, .longitude = place.x});
        });
    }

    HRESULT get_Spheroid(BSTR* spheroid) override {
        return ApiResult(spheroid, [] { return std::wstring(kSpheroid); });
    }

    HRESULT LocalToUTM(IMapPoint* local, IMapPoint** utm) override {
        return Convert(local, utm, [&](PlanePoint point) { return m_geography.LocalToUTM(point); });
    }

    HRESULT UTMToLocal(IMapPoint* utm, IMapPoint** local) override {
        return Convert(utm, local, [&](PlanePoint point) { return m_geography.UTMToLocal(point); });
    }

    HRESULT get_Zone(BSTR* zone) override {
        return ApiResult(zone, [&] {
            const jqMap::ProjectionParameters& projection = m_geography.GetProjection();
            return std::to_wstring(projection.zone) + (projection.southern ? L"S" : L"N");
        });
    }

    HRESULT get_MapCoordinateTransformationGeo(IMapCoordinateTransformationGeo** geo) override {
        return ApiResult(geo, [&] { return this; });
    }

private:
    const MapGeography m_geography;
};

} // namespace

ComPtr<IMapCoordinateTransformationGeo> CreateCoordinateTransformation(const MapGeography& geography) {
    if (!geography.HasTransformation())
        return nullptr;
    return MakeObject<VeskCoordinateTransformation>(geography);
}

} // namespace VeskUtil
