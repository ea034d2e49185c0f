#include "feedback/map/MapErrorMarkerHolder.h"

#include "core/drawing/WindowPainting.h"
#include "core/text/StringResource.h"
#include "map/ui/MapView.h"
#include "map/view/ViewGeometry.h"
#include "strings/MapErrorText.h"
#include "ui/frame/VeskPaintManager.h"

using jqMap::tagGeoPoint;

namespace Feedback {
namespace {

using MarkerMaker = std::unique_ptr<MapErrorGraphic> (*)(jqMap::IJQMapView& view, const std::wstring& caption);

std::unique_ptr<MapErrorGraphic> CreateProposalMarker(jqMap::IJQMapView& view, const std::wstring& caption) {
    const VeskPaintManager& theme = GetVeskPaintManager();
    return CreateMapErrorMarker(view, VeskPaintManager::kProposalMarker, theme.GetProposalMarkerMargins(),
                                theme.GetProposalMarkerAnchor(), caption);
}

std::unique_ptr<MapErrorGraphic> CreateErrorMarker(jqMap::IJQMapView& view, const std::wstring& caption) {
    const VeskPaintManager& theme = GetVeskPaintManager();
    return CreateMapErrorMarker(view, VeskPaintManager::kErrorMarker, theme.GetErrorMarkerMargins(),
                                theme.GetErrorMarkerAnchor(), caption);
}

/// In the order of the getters.
constexpr struct {
    MarkerMaker make;
    UINT caption;
    const char* name;
} kMarkers[] = {
    {CreateProposalMarker, MapErrorText::kMissingObjectMarker, "NoObjectHandlerMapGraphic"},
    {CreateErrorMarker, MapErrorText::kWrongObjectMarker, "WrongObjectHandlerMapGraphic"},
    {CreateErrorMarker, MapErrorText::kWrongCaptionMarker, "WrongCaptionHandlerMapGraphic"},
    {CreateErrorMarker, MapErrorText::kOtherErrorMarker, "OtherErrorHandlerMapGraphic"},
    {CreateErrorMarker, MapErrorText::kWrongPlaceMarker, "WrongPlaceHandlerMapGraphic_1"},
    {CreateProposalMarker, MapErrorText::kRightPlaceMarker, "WrongPlaceHandlerMapGraphic_2"},
};

} // namespace

MapErrorMarkerHolder::MapErrorMarkerHolder(MapView& map)
    : m_map(map), m_position(jqMap::CentreOf(m_map.GetVisibleExtent())) {}

MapErrorGraphic& MapErrorMarkerHolder::GetMarker(std::size_t index) {
    if (!m_markers[index]) {
        const auto& [make, caption, name] = kMarkers[index];
        m_markers[index] = make(m_map.GetView(), LoadStringResource(caption));
        m_markers[index]->SetName(name);
    }
    return *m_markers[index];
}

void MapErrorMarkerHolder::SetPosition(tagGeoPoint position) {
    m_position = position;
    for (const auto& marker : m_markers)
        if (marker && marker->IsVisible() && marker != m_markers[kRightPlace])
            marker->SetPosition(position);
}

tagGeoPoint MapErrorMarkerHolder::GetPosition() const {
    const jqMap::GeoRect visible = m_map.GetVisibleExtent();
    return visible.ContainsPoint(m_position) ? m_position : jqMap::CentreOf(visible);
}

tagGeoPoint MapErrorMarkerHolder::GetSecondMarkerPosition(MapErrorGraphic& first, const MapErrorGraphic& second) const {
    if (second.HasPosition() && m_map.GetVisibleExtent().ContainsPoint(second.GetPosition()))
        return second.GetPosition();
    const auto* transform = jqMap::TransformOf(m_map.GetView());
    const RECT bounds = first.GetBounds();
    if (!transform || IsRectEmpty(&bounds))
        return second.GetPosition();

    const bool isMoreRoomAbove = bounds.top > ClientRectOf(m_map.Handle()).bottom - bounds.bottom;
    const POINT place = jqMap::MapToDevice(*transform, first.GetPosition());
    const tagGeoPoint moved =
        jqMap::DeviceToMap(*transform, {place.x, place.y + (isMoreRoomAbove ? -Height(bounds) : Height(bounds))});
    const jqMap::GeoRect whole = m_map.GetFullExtent();
    return {first.GetPosition().x, std::clamp(moved.y, whole.y1, whole.y2)};
}

} // namespace Feedback
