#pragma once

#include "feedback/FeedbackRepository.h"
#include "map/engine/geometry/GeoPoint.h"

#include <optional>
#include <vector>

class MapGeography;

namespace Feedback {

class Draft;

/// Where a report on a place of the map stands. Its draft keeps that in a part of its own, for any issue of the city.
struct ReportedPlace {
    static constexpr const wchar_t* kPart = L"place";

    MapErrorType type = MapErrorType::NoObject;
    jqMap::tagGeoPoint begun; ///< where the user has asked for the report
    std::vector<jqMap::tagGeoPoint> markers;
};

std::wstring PackPlace(const MapGeography& geography, const ReportedPlace& place);
/// Nothing when it can't be read, or lies beyond the map.
std::optional<ReportedPlace> ReadPlace(const MapGeography& geography, const Draft& draft);

/// That of the report on what the user points at: the same object of the map, or the same spot as far as he can see.
std::shared_ptr<Draft> OpenPlaceDraft(BaseViewThreadContext& context, jqMap::tagGeoPoint point);

} // namespace Feedback
