#include "feedback/map/ReportedPlace.h"

#include "api/rows/Features.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"
#include "city/MapGeography.h"
#include "feedback/drafts/Draft.h"
#include "feedback/drafts/PackedText.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/LocationResolver.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"

#include <algorithm>
#include <cmath>

using jqMap::tagGeoPoint;

namespace Feedback {
namespace {

/// Of a degree: a millimetre.
constexpr double kUnits = 1e8;
/// One spot is so near in the window, and on the ground too: in a view of the whole city a few pixels are many streets.
constexpr LONG kSameSpotPixels = 30;
constexpr double kSameSpotMetres = 50;

// A city that doesn't say where it lies keeps its own coordinates.

void WritePoint(PackedText& text, const MapGeography& geography, tagGeoPoint point) {
    long long x = point.x, y = point.y;
    if (geography.HasTransformation()) {
        const jqMap::GeoCoordinates place = geography.MapPointToGeo(point);
        x = std::llround(place.longitude * kUnits);
        y = std::llround(place.latitude * kUnits);
    }
    text.Values(x, y);
}

tagGeoPoint ReadPoint(PackedText& text, const MapGeography& geography) {
    long long x = 0, y = 0;
    text.Values(x, y);
    if (!geography.HasTransformation())
        return {static_cast<std::int32_t>(x), static_cast<std::int32_t>(y)};
    const tagGeoPoint point = geography.ToMapPoint({.latitude = y / kUnits, .longitude = x / kUnits});
    if (point.x == jqMap::kNoCoordinate)
        throw std::runtime_error("a draft lies beyond the map");
    return point;
}

using MapObject = std::pair<int, std::uint32_t>;

/// Nothing beside houses, stops and sights.
std::optional<MapObject> ObjectAt(BaseViewThreadContext& context, tagGeoPoint point) {
    const auto feature = context.GetLocationResolver().ResolvePointed(point).feature.As<IVeskCOMFeatureInternal>();
    return feature ? std::optional(MapObject(feature->GetLayerId(), feature->GetObjectId())) : std::nullopt;
}

bool IsSamePlace(BaseViewThreadContext& context, tagGeoPoint one, tagGeoPoint other) {
    const auto first = ObjectAt(context, one), second = ObjectAt(context, other);
    if (first && second)
        return first == second;

    const auto* transform = jqMap::TransformOf(context.GetMapView().GetView());
    if (!transform)
        return one == other;
    const POINT a = jqMap::MapToDevice(*transform, one), b = jqMap::MapToDevice(*transform, other);
    const double units = std::hypot(double(one.x) - other.x, double(one.y) - other.y);
    const bool isNear = std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)) <= kSameSpotPixels &&
                        units * context.GetMapView().GetProject().GetUnitFactor() <= kSameSpotMetres;
    return isNear || jqMap::IsWithinAClick(a, b);
}

} // namespace

std::wstring PackPlace(const MapGeography& geography, const ReportedPlace& place) {
    PackedText text;
    MapErrorType type = place.type;
    std::size_t count = place.markers.size();
    text.Values(type, count);
    WritePoint(text, geography, place.begun);
    for (const tagGeoPoint marker : place.markers)
        WritePoint(text, geography, marker);
    return text.Text();
}

std::optional<ReportedPlace> ReadPlace(const MapGeography& geography, const Draft& draft) try {
    PackedText text(draft.Text(ReportedPlace::kPart));
    ReportedPlace place;
    std::size_t count = 0;
    text.Value(place.type);
    if (place.type < MapErrorType::NoObject || place.type > MapErrorType::OtherError)
        return std::nullopt;
    text.Size(count);
    place.begun = ReadPoint(text, geography);
    while (place.markers.size() < count)
        place.markers.push_back(ReadPoint(text, geography));
    return place;
} catch (const std::exception&) {
    return std::nullopt;
}

std::shared_ptr<Draft> OpenPlaceDraft(BaseViewThreadContext& context, tagGeoPoint point) {
    return std::make_shared<Draft>(context.GetCity(), L"place", [&](const Draft& kept) {
        const auto place = ReadPlace(context.GetCity().GetGeography(), kept);
        return place && (IsSamePlace(context, point, place->begun) ||
                         (!place->markers.empty() && IsSamePlace(context, point, place->markers.front())));
    });
}

} // namespace Feedback
