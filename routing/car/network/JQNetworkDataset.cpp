#include "routing/car/network/INetworkDataset.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "map/engine/data/JQDBTable.h"
#include "routing/car/geometry/DirectionGeometry.h"

namespace VeskRouting {
namespace {

using namespace jqMap;

constexpr int kRoadGeometryType = 3;

class JQNetworkDataset final : public INetworkDataset, public IConstructNetworkHelper {
public:
    explicit JQNetworkDataset(jqcmp::JQDBTable& layer) : m_layer(layer) {
        try {
            m_layer.Open();
        } catch (const std::exception& error) {
            VeskLog::Log<VeskLog::lvl::ERROR>(L"VeskRouting") << "can't open the roads: " << error.what();
            throw Tesvil::exception("Can not open DB file");
        }
    }

    void GetExtent(GeoRect& rect) override {
        if (!m_layer.IsOpen())
            throw Tesvil::exception("dataset was not opened");
        rect = m_layer.GetExtent();
    }

    int SelectInRect(const GeoRect& rect) override { return m_layer.SetRectQuery(rect); }

    const GeoObject* NextFeature(int* objectId) override {
        const GeoObject* shape = m_layer.NextShapeInRect();
        if (shape && objectId)
            *objectId = static_cast<int>(shape->GetObjectId());
        return shape;
    }

    const GeoComplex* GetGeometryPart(int objectId, std::uint32_t part) override {
        const GeoObject* shape = m_layer.GetShape(static_cast<std::uint32_t>(objectId));
        return shape && part < shape->GetParts().size() ? &shape->GetParts()[part] : nullptr;
    }

    int CountFeatures() override { return SelectInRect(m_layer.GetExtent()); }

    bool MoveNext() override {
        const GeoObject* shape = NextFeature(&m_featureId);
        m_geometry = shape && !shape->IsEmpty() ? shape->GetPart(0) : GeoComplex();
        return shape != nullptr;
    }

    int GetLength() const override { return ToCoordinate(m_geometry.GetLength()); }
    tagGeoPoint GetFirstPoint() const override { return PolylineEnds(&m_geometry).first; }
    tagGeoPoint GetLastPoint() const override { return PolylineEnds(&m_geometry).second; }
    int GetGeometryType() const override { return kRoadGeometryType; }
    int GetFeatureId() const override { return m_featureId; }

private:
    jqcmp::JQDBTable& m_layer;
    int m_featureId = 0;
    GeoComplex m_geometry;
};

} // namespace

std::shared_ptr<INetworkDataset> CreateNetworkDataset(jqcmp::JQDBTable* layer) {
    if (!layer)
        throw Tesvil::exception("JQDataset == 0");
    return std::make_shared<JQNetworkDataset>(*layer);
}

} // namespace VeskRouting
