#include "map/ui/routes/PublicTransportRoutePath.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/NamedLayerList.h"
#include "map/engine/geometry/GeoObject.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/RouteEdit.h"
#include "map/ui/routes/RouteLineGroup.h"

#include <map>
#include <ranges>

using namespace jqMap;

struct PublicTransportRouteGeometry {
    void Add(IJQMapLayer& layer, std::uint32_t objectId, bool isHighlighted) {
        const GeoObject* object = layer.GetObject(objectId);
        if (!object)
            return;

        extent = Union(extent, *object);
        RouteLineGroup& group = isHighlighted ? highlighted : normal;
        for (const GeoComplex& part : object->GetParts()) {
            const std::vector<tagGeoPoint>& points = part.GetPoints();
            if (part.GetType() == kPartPoints)
                group.AddStops(points);
            if (part.GetType() == kPartPolyline)
                group.AddLine(points);
            if (points.size() == 1)
                stopFeatures[{points.front().x, points.front().y}] = {&layer, objectId};
        }
    }

    RouteLineGroup highlighted;
    RouteLineGroup normal;
    GeoRect extent;
    std::map<std::pair<int, int>, IRoutePath::StopFeature> stopFeatures;
};

namespace {

constexpr tagGeoPoint kUnset{kNoCoordinate, kNoCoordinate};

auto RowsOf(VeskData::row_range rows) {
    return std::views::iota(rows.first, rows.first + rows.count);
}

} // namespace

PublicTransportRoutePath::PublicTransportRoutePath(City& city, RouteSearchState& search)
    : m_city(city), m_search(search), m_transportType(search.GetStopList().GetTransportType()) {}

PublicTransportRoutePath::~PublicTransportRoutePath() = default;

std::shared_ptr<PublicTransportRoutePath> CreatePublicTransportRoutePath(City& city, RouteSearchState& search) {
    return std::make_shared<PublicTransportRoutePath>(city, search);
}

// The parts

void PublicTransportRoutePath::AddRoutePart(int layerId, std::uint32_t objectId, bool highlighted) {
    m_parts.push_back({layerId, objectId, highlighted});
    InvalidateGeometry();
}

void PublicTransportRoutePath::AddNamedLayerPart(int layerNumber, std::uint32_t objectId, bool highlighted) {
    if (const IJQMapLayer* layer = m_city.GetNamedLayers().GetLayer(layerNumber))
        AddRoutePart(layer->GetId(), objectId, highlighted);
}

void PublicTransportRoutePath::AddRouteStopSegments(std::uint32_t routeStopId, bool highlighted) {
    auto& segments = *m_city.GetQueryCache().ctr_segment_query();
    for (const std::uint32_t segment : RowsOf(segments.rows_of(routeStopId)))
        AddNamedLayerPart(segments.layer(segment), segments.oid(segment), highlighted);
}

void PublicTransportRoutePath::AddStationStop(std::uint32_t stationStopId, bool highlighted) {
    if (stationStopId == 0)
        return;
    auto& stops = *m_city.GetQueryCache().ctr_st_stop_query();
    AddNamedLayerPart(stops.layer(stationStopId), stops.oid(stationStopId), highlighted);
}

void PublicTransportRoutePath::AddRouteLines(std::uint32_t routeId, bool highlighted) {
    auto& trips = *m_city.GetQueryCache().ctr_route_trip_query();
    auto& routeStops = *m_city.GetQueryCache().ctr_rt_stop_query();
    for (const std::uint32_t trip : RowsOf(trips.rows_of(routeId))) {
        for (const std::uint32_t routeStop : RowsOf({routeStops.first_row_of(trip), routeStops.count_of(trip)})) {
            AddRouteStopSegments(routeStop, highlighted);
            AddStationStop(routeStops.st_stop(routeStop), highlighted);
        }
    }
}

void PublicTransportRoutePath::ClearParts() {
    m_parts.clear();
    InvalidateGeometry();
}

// Their geometry

void PublicTransportRoutePath::InvalidateGeometry() {
    m_geometry.reset();
}

const PublicTransportRouteGeometry& PublicTransportRoutePath::GetGeometry() const {
    if (m_geometry)
        return *m_geometry;

    std::map<std::pair<int, std::uint32_t>, bool> objects;
    for (const RoutePart& part : m_parts)
        objects[{part.layerId, part.objectId}] |= part.highlighted;

    auto geometry = std::make_unique<PublicTransportRouteGeometry>();
    for (const auto& [key, highlighted] : objects)
        if (IJQMapLayer* layer = m_city.GetMapProject().GetLayerById(key.first))
            geometry->Add(*layer, key.second, highlighted);
    geometry->highlighted.MergeChains();
    geometry->normal.MergeChains();

    m_geometry = std::move(geometry);
    return *m_geometry;
}

GeoRect PublicTransportRoutePath::GetExtent() const {
    return GetGeometry().extent;
}

IRoutePath::Points PublicTransportRoutePath::GetStopPoints(bool highlighted) const {
    return (highlighted ? GetGeometry().highlighted : GetGeometry().normal).GetStops();
}

IRoutePath::StopFeature PublicTransportRoutePath::GetStopFeature(tagGeoPoint point) const {
    const auto& features = GetGeometry().stopFeatures;
    const auto found = features.find({point.x, point.y});
    return found == features.end() ? StopFeature{} : found->second;
}

int PublicTransportRoutePath::GetLineCount() const {
    return static_cast<int>(GetGeometry().normal.GetChains().size() + GetGeometry().highlighted.GetChains().size());
}

IRoutePath::Line PublicTransportRoutePath::GetLine(int index) const {
    if (index < 0 || index >= GetLineCount())
        return {};

    const auto& normal = GetGeometry().normal.GetChains();
    const bool highlighted = index >= std::ssize(normal);
    const auto& chain = highlighted ? GetGeometry().highlighted.GetChains()[index - normal.size()] : normal[index];
    return {{chain.begin(), chain.end()}, highlighted};
}

// The start and the finish

void PublicTransportRoutePath::SetPoint(int index, tagGeoPoint point) {
    index = std::max(index, 0);
    m_points.resize(std::max(GetPointCount(), index + 1), kUnset);
    m_points[index] = point;
}

std::optional<IRoutePath::Point> PublicTransportRoutePath::GetPoint(int index) const {
    if (index < 0 || index >= GetPointCount() || m_points[index] == kUnset)
        return std::nullopt;
    if (index == 0)
        return Point{m_points[index], m_isStartActive, RoutePointKind::Start};
    return Point{m_points[index], false, RoutePointKind::Finish};
}

bool PublicTransportRoutePath::MovePoint(const RouteStopEntry& to, int index, bool commit) {
    if (index < 0 || index >= GetPointCount())
        return false;

    m_points[index] = to.point;
    m_search.FinishEdit(*this, commit, to);
    return true;
}

bool PublicTransportRoutePath::RemovePoint(int index) {
    if (index < 0 || index >= GetPointCount())
        return false;

    m_points[index] = kUnset;
    StoreToStopList({});
    return true;
}

void PublicTransportRoutePath::StoreToStopList(const RouteStopEntry& moved) try {
    RouteStopList& stops = m_search.GetStopList();
    const KnownStops known(stops, moved);
    stops.Clear();
    if (const auto start = GetPoint(0))
        stops.SetStart(known.Refine({.point = start->place}));
    if (const auto finish = GetPoint(std::max(GetPointCount() - 1, 1)))
        stops.SetFinish(known.Refine({.point = finish->place}));
    if (!stops.IsPublicTransport())
        stops.SetTransportType(m_transportType);
} catch (const std::exception& error) {
    LogRouteFailure(error);
}
