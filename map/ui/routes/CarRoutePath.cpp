#include "map/ui/routes/CarRoutePath.h"

#include "city/City.h"
#include "map/ui/RouteSearchState.h"
#include "map/ui/routes/RouteEdit.h"
#include "routing/car/CarRoutingEngine.h"

using namespace jqMap;
using namespace VeskRouting;

namespace {

bool IsLine(const GeoComplex& part) {
    return part.GetType() == kPartPolyline && part.GetPoints().size() > 1;
}

/// Null unless the item begins at a point of the route.
LinkedPointPtr StopOf(const IDirectionItem& item) {
    if (item.GetFirstItemKind() != kStopItem)
        return nullptr;
    return static_cast<const IRouteStop&>(*item.GetRouteItem(0)).GetLinkedPoint();
}

std::vector<RouteItemPtr> RouteItemsOf(const IDrivingDirection& directions) {
    std::vector<RouteItemPtr> items;
    directions.ForEach([&](const DirectionItemPtr& item) {
        for (int index = 0; index < item->GetRouteItemCount(); ++index)
            items.push_back(item->GetRouteItem(index));
    });
    return items;
}

} // namespace

CarRoutePath::CarRoutePath(City& city, RouteSearchState& search)
    : m_city(city), m_search(search), m_transportType(search.GetStopList().GetTransportType()) {}

std::shared_ptr<CarRoutePath> CreateCarRoutePath(City& city, RouteSearchState& search) {
    return std::make_shared<CarRoutePath>(city, search);
}

void CarRoutePath::SetDirections(DirectionsPtr directions) {
    m_directions = m_foundDirections = std::move(directions);
    m_entries = ReadEntries();
    InvalidateGeometry();

    const RouteStopList& stops = m_search.GetStopList();
    if (m_entries.size() == 1 && stops.IsStopEmpty(0))
        m_entries.front().kind = RoutePointKind::Finish;
    if (!stops.IsPublicTransport())
        m_transportType = stops.GetTransportType();
}

std::vector<CarRoutePath::RoutePointEntry> CarRoutePath::ReadEntries() const {
    std::vector<RoutePointEntry> entries;
    const int count = m_directions ? m_directions->GetCount() : 0;
    for (int index = 0; index < count; ++index) {
        const LinkedPointPtr stop = StopOf(*m_directions->GetItem(index));
        if (!stop)
            continue;
        const RoutePointKind kind = index == 0           ? RoutePointKind::Start
                                    : index == count - 1 ? RoutePointKind::Finish
                                                         : RoutePointKind::Stop;
        entries.push_back({index, stop->GetSourcePoint(), kind, stop->GetTag(), stop->GetName()});
    }
    return entries;
}

void CarRoutePath::InvalidateGeometry() {
    m_extent.SetEmpty();
    m_routeLine.clear();
    m_highlightedLines.clear();

    const int count = m_directions ? m_directions->GetCount() : 0;
    for (int index = 0; index < count; ++index) {
        const GeoObject& geometry = m_directions->GetItem(index)->GetGeometry();
        m_extent = Union(m_extent, geometry);
        for (const GeoComplex& part : geometry.GetParts()) {
            if (!IsLine(part))
                continue;
            m_routeLine.insert(m_routeLine.end(), part.GetPoints().begin(), part.GetPoints().end());
            if (m_directions->HasMark(index))
                m_highlightedLines.push_back(part.GetPoints());
        }
    }
}

// Reading

std::optional<IRoutePath::Point> CarRoutePath::GetPoint(int index) const {
    if (index < 0 || index >= GetPointCount())
        return std::nullopt;
    const RoutePointEntry& entry = m_entries[index];
    return Point{entry.point, m_directions->HasMark(entry.itemIndex), entry.kind};
}

IRoutePath::Points CarRoutePath::GetPriorityPoints(int leg) const {
    Points points;
    if (m_priorities)
        for (const LinkedPointPtr& priority : m_priorities->GetPriorities(leg))
            points.push_back(priority->GetSourcePoint());
    return points;
}

IRoutePath::Line CarRoutePath::GetLine(int index) const {
    if (index == 0)
        return {m_routeLine, false};
    return {index > 0 && index < GetLineCount() ? m_highlightedLines[index - 1] : Points(), true};
}

std::optional<IRoutePath::LineHit> CarRoutePath::HitTestLine(tagGeoPoint point, double tolerance) const {
    if (!m_directions)
        return std::nullopt;

    std::optional<LineHit> hit;
    std::size_t stopsPassed = 0;
    std::size_t prioritiesPassed = 0;
    bool isAtStop = false;
    for (const RouteItemPtr& item : RouteItemsOf(*m_directions)) {
        if (item->GetType() == kStopItem) {
            ++stopsPassed;
            prioritiesPassed = 0;
            isAtStop = true;
        }
        if (item->GetType() != kSegmentItem)
            continue;
        // Counted by the segments that leave them: the directions leave out those at which the car turns round.
        if (static_cast<const IRouteSegment&>(*item).GetFromNode() == kNoNode && !std::exchange(isAtStop, false))
            ++prioritiesPassed;
        if (const GeoComplex* line = item->GetGeometry(); line && IsLine(*line)) {
            tagGeoPoint nearest{};
            if (const double distance = line->DistanceToPoint(point, kToOutline, &nearest); distance <= tolerance) {
                tolerance = distance;
                hit = {{stopsPassed - 1, prioritiesPassed}, nearest};
            }
        }
    }
    return hit;
}

// Editing

void CarRoutePath::TakeDirections(DirectionsPtr directions) {
    m_directions = std::move(directions);
    std::vector<RoutePointEntry> entries = ReadEntries();
    for (std::size_t index = 0; index < std::min(entries.size(), m_entries.size()); ++index)
        entries[index].kind = m_entries[index].kind;
    m_entries = std::move(entries);
    InvalidateGeometry();
}

bool CarRoutePath::MovePoint(const RouteStopEntry& to, int index, bool commit) {
    CarRoutingEngine* router = m_city.GetCarRouter();
    if (!router || !GetPoint(index))
        return false;

    // The points of a search that a plug-in has made may have no ids by which the router could tell them apart.
    RoutePointEntry& entry = m_entries[index];
    if (std::ranges::count(m_entries, entry.stopId, &RoutePointEntry::stopId) > 1) {
        entry.point = to.point;
        entry.title.clear();
    } else if (router->MoveRoutePoint(to.point, entry.stopId)) {
        TakeDirections(router->GetRoute());
    }
    m_search.FinishEdit(*this, commit, to);
    return true;
}

std::optional<tagGeoPoint> CarRoutePath::InsertPriority(tagGeoPoint point, PriorityPosition position, bool commit) {
    CarRoutingEngine* router = m_city.GetCarRouter();
    if (!router || !m_directions)
        return std::nullopt;
    return FinishPriorityEdit(router->AddPriority(point, position, commit), commit);
}

std::optional<tagGeoPoint> CarRoutePath::MovePriority(tagGeoPoint point, PriorityPosition position, bool commit) {
    CarRoutingEngine* router = m_city.GetCarRouter();
    if (!router || !m_directions)
        return std::nullopt;
    return FinishPriorityEdit(router->MovePriority(point, position, commit), commit);
}

std::optional<tagGeoPoint> CarRoutePath::FinishPriorityEdit(const LinkedPointPtr& linked, bool commit) {
    CarRoutingEngine& router = *m_city.GetCarRouter();
    if (!linked) {
        // An earlier preview must not stay on the map: the cards tell of the route that was found.
        EndPreviews();
        return std::nullopt;
    }

    TakeDirections(router.GetRoute());
    const tagGeoPoint place = linked->GetSourcePoint();
    if (commit)
        linked->SetName(m_search.GetViaPointTitle(place));
    m_search.FinishEdit(*this, commit);
    return place;
}

void CarRoutePath::EndPreviews() {
    if (CarRoutingEngine* router = m_city.GetCarRouter())
        router->SetRoute(m_foundDirections);
    TakeDirections(m_foundDirections);
    m_search.FinishEdit(*this, false);
}

bool CarRoutePath::RemovePoint(int index) {
    if (!GetPoint(index))
        return false;

    m_entries.erase(m_entries.begin() + index);
    if (!m_entries.empty() && m_entries.front().kind == RoutePointKind::Stop)
        m_entries.front().kind = RoutePointKind::Start;
    if (!m_entries.empty() && m_entries.back().kind == RoutePointKind::Stop)
        m_entries.back().kind = RoutePointKind::Finish;
    StoreToStopList({});
    return true;
}

void CarRoutePath::StoreToStopList(const RouteStopEntry& moved) try {
    RouteStopList& stops = m_search.GetStopList();
    const KnownStops known(stops, moved);
    stops.Clear();
    for (const RoutePointEntry& entry : m_entries) {
        const RouteStopEntry stop = known.Refine(
            {.point = entry.point, .title = entry.title, .stopId = static_cast<std::uint32_t>(entry.stopId)});
        switch (entry.kind) {
        case RoutePointKind::Start: stops.SetStart(stop); break;
        case RoutePointKind::Finish: stops.SetFinish(stop); break;
        case RoutePointKind::Stop: stops.InsertStop(stop); break;
        }
    }
    if (stops.IsPublicTransport())
        stops.SetTransportType(m_transportType);
} catch (const std::exception& error) {
    LogRouteFailure(error);
}
