#include "api/map/ShapeCOMObject.h"

#include "api/util/ApiCall.h"
#include "api/util/values/PointLists.h"
#include "map/engine/geometry/GeoObject.h"
#include "platform/objects/Object.h"

#include <cmath>

using namespace VeskCore;
using namespace jqMap;

namespace {

std::size_t LeastPointCount(ComponentDimension dimension) {
    switch (dimension) {
    case ComponentDimensionLine: return 2;
    case ComponentDimensionPolygon: return 3;
    default: return 1;
    }
}

std::int32_t Rounded(double coordinate) {
    return ToCoordinate(std::floor(coordinate + 0.5));
}

class ShapeCOMObject final : public Object<::Private::IShapeFillInternal> {
public:
    HRESULT SetOID(LONG id) override {
        m_geometry.SetObjectId(id);
        return S_OK;
    }

    HRESULT AddComponent(ComponentDimension dimension, VARIANT list) override {
        return ApiCall([&] {
            RequireArgument(dimension >= ComponentDimensionPoint && dimension <= ComponentDimensionText);
            std::vector<tagGeoPoint> points;
            if (const HRESULT read = VeskUtil::FillPointContainer(points, list); FAILED(read))
                RefuseCall(read);

            FinishComponent();
            m_pendingPoints = std::move(points);
            m_pendingDimension = dimension;
        });
    }

    HRESULT AddPoint(double x, double y) override {
        return ApiCall([&] { m_pendingPoints.push_back({Rounded(x), Rounded(y)}); });
    }

    void Reset() override {
        m_geometry.SetEmpty();
        m_pendingPoints.clear();
        m_pendingDimension.reset();
    }

    GeoObject& GetGeometry() override {
        FinishComponent();
        return m_geometry;
    }

private:
    void FinishComponent() {
        std::vector<tagGeoPoint> points = std::exchange(m_pendingPoints, {});
        const std::optional<ComponentDimension> dimension = std::exchange(m_pendingDimension, std::nullopt);
        // The dimensions are the engine's types of parts.
        if (dimension && points.size() >= LeastPointCount(*dimension))
            m_geometry.AddPart(GeoComplex(*dimension, std::move(points), kOuterRing));
    }

    GeoObject m_geometry;
    std::vector<tagGeoPoint> m_pendingPoints;
    std::optional<ComponentDimension> m_pendingDimension;
};

} // namespace

ComPtr<IShapeFill> CreateShapeObject() {
    return MakeObject<ShapeCOMObject>();
}
