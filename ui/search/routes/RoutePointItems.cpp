#include "ui/search/routes/RoutePointItems.h"

#include "api/rows/Features.h"
#include "api/rows/VeskCOMDatabase.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/RouteStopList.h"
#include "strings/RouteSearchText.h"

#include <cmath>

using jqMap::tagGeoPoint;

void IUniSearchRouteSettingsItem::Apply(RouteStopList& list, int index, const std::wstring& text) const {
    try {
        if (ApplyToStop(list, index, text))
            return;
    } catch (const std::exception& error) {
        VeskLog::Log<VeskLog::lvl::TRACE>(L"IUniSearchRouteSettingsItem") << "point cleared: " << error.what();
    }
    list.ClearStop(index);
}

OurTextCtrlItem::OurTextCtrlItem(std::wstring text) : VeskPopupCtrlItemImmutable(std::move(text)) {
    SetColors(&GetThemePopupColors());
}

// Coordinates

UniSearchRouteSettingsGeoCoordDd::UniSearchRouteSettingsGeoCoordDd(City& city, const std::wstring& text)
    : m_city(city), m_place(jqMap::GeoCoordinates::Parse(text)),
      m_typeText(LoadStringResource(city.GetGeography().IsInsideMap(m_place) ? RouteSearchText::kCoordinates
                                                                             : RouteSearchText::kOffTheMap)) {}

bool UniSearchRouteSettingsGeoCoordDd::ApplyToStop(RouteStopList& list, int index, const std::wstring&) const {
    const tagGeoPoint point = m_city.GetGeography().ToMapPoint(m_place);
    if (point.x == jqMap::kNoCoordinate || point.y == jqMap::kNoCoordinate)
        return false;

    list.SetStopPoint(index, point, GetText(), GetText());
    return true;
}

// Objects of the map

UniSearchRouteSettingsMapItem::UniSearchRouteSettingsMapItem(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                                             const SearchResult& result)
    : UniSearchMapItemBase(database, actions, result), m_database(database.GetWeakLink()) {}

bool UniSearchRouteSettingsMapItem::ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const {
    const auto database = m_database.lock();
    if (!database)
        return false;
    const PlaceOnMap place = FindPlaceOnMap(GetCity(), GetPlace());
    const jqMap::IJQMapLayer* layer = GetCity().GetMapProject().GetLayerByName(place.layer, false);
    const auto feature =
        layer && !place.objects.empty() ? CreateMapFeature(*database, layer->GetId(), place.objects.front()) : nullptr;
    return feature && list.SetStopFeature(index, feature, 0, text);
}

// Roads

std::optional<tagGeoPoint> FindMidmostPoint(const std::vector<tagGeoPoint>& points) {
    if (points.empty())
        return std::nullopt;

    std::int64_t x = 0;
    std::int64_t y = 0;
    for (const tagGeoPoint point : points) {
        x += point.x;
        y += point.y;
    }
    x /= std::ssize(points);
    y /= std::ssize(points);

    return std::ranges::min(points, {}, [&](tagGeoPoint point) { return std::hypot(point.x - x, point.y - y); });
}

std::optional<tagGeoPoint> UniSearchRouteSettingsRoadNameItem::GetRoutePoint() const {
    VeskData::vesk_data_file& data = GetCity().GetDataFile();
    const auto* index = data.get_tables().get<VeskData::idx_road_name_to_map>();
    const auto mapObjects = index ? index->lookup(GetRowId()) : nullptr;
    CentroidCache* centroids = GetCity().GetCentroidCache().GetByTag(data.get_options().rnprj);
    if (!mapObjects || !centroids)
        return std::nullopt;

    std::vector<tagGeoPoint> points;
    for (const std::uint32_t mapObject : *mapObjects)
        if (const std::optional<tagGeoPoint> point = centroids->FindCentroid(mapObject))
            points.push_back(*point);
    return FindMidmostPoint(points);
}

bool UniSearchRouteSettingsRoadNameItem::ApplyToStop(RouteStopList& list, int index, const std::wstring&) const {
    const std::optional<tagGeoPoint> point = GetRoutePoint();
    if (point)
        list.SetStopPoint(index, *point, GetText(), GetText());
    return point.has_value();
}

// Stops

bool UniSearchRouteSettingsStationItem::ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const {
    return list.SetStopFeature(index, nullptr, GetRowId(), text);
}
