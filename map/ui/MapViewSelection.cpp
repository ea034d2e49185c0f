#include "map/ui/MapView.h"

#include "city/City.h"
#include "city/NamedLayerList.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/routes/PublicTransportRoutePath.h"
#include "map/ui/routes/RouteGraphic.h"

// The map window's selection, and how it is brought into view.

using namespace jqMap;

namespace {

/// An object is shown at `scale`, unless the map is no farther out than `farthest` already. Zeros never zoom in.
struct ZoomScales {
    int scale = 0;
    int farthest = 0;
};

constexpr ZoomScales kObjectScales{5000, 5500};
constexpr ZoomScales kSightScales{2500, 2700};
constexpr int kMarginPercent = 10;
constexpr SelectionChange kQuietly{.notify = false, .redraw = false};

/// The nearest scale at which the layer is drawn.
int WithinScalesOf(const IJQMapLayer& layer, int scale) {
    if (layer.GetMaxScale() != 0)
        scale = std::min(scale, layer.GetMaxScale());
    return std::max(scale, layer.GetMinScale());
}

} // namespace

void MapView::SelectObjects(std::string_view layerName, std::uint32_t objectId, bool zoom) {
    const std::span objectIds(&objectId, objectId == 0 ? 0 : 1);
    ClearSelection(false);
    SelectInLayer(layerName, objectIds, zoom, layerName != m_cstrLayNameTerritory);
}

void MapView::SelectObjectVector(std::string_view layerName, std::span<const std::uint32_t> objectIds, bool zoom) {
    ClearSelection(true);
    SelectInLayer(layerName, objectIds, zoom, true);
}

void MapView::SelectInLayer(std::string_view layerName, std::span<const std::uint32_t> objectIds, bool zoom,
                            bool withinLayerScales) {
    const IJQMapLayer* layer = FindLayer(layerName);
    if (!layer || objectIds.empty())
        return EndSelectionBatchAndZoom(0, 0);

    for (const std::uint32_t objectId : objectIds)
        SelectFeature(layer->GetId(), objectId);

    ZoomScales scales = layerName == m_cstrLayNameSight ? kSightScales : kObjectScales;
    if (withinLayerScales)
        scales = {WithinScalesOf(*layer, scales.scale), WithinScalesOf(*layer, scales.farthest)};
    if (!zoom)
        scales = {};
    EndSelectionBatchAndZoom(scales.scale, scales.farthest);
}

void MapView::SelectNamedLayerObjects(std::span<const NamedLayerObject> objects, bool zoom) {
    ClearSelection(true);
    for (const auto& [key, layerNumber] : objects)
        if (const IJQMapLayer* layer = m_city.GetNamedLayers().GetLayer(layerNumber))
            SelectFeature(layer->GetId(), key);

    const ZoomScales scales = zoom ? kObjectScales : ZoomScales{};
    EndSelectionBatchAndZoom(scales.scale, scales.farthest);
}

void MapView::BeginSelectionBatch() {
    ClearSelection(true);
    m_view->SetSelectionFlags(kSelectionAdds, 0);
}

void MapView::SelectFeature(int layerId, std::uint32_t objectId) {
    m_project.GetSelectionSet().GetLayerSelection(nullptr)->Add(layerId, objectId);
}

void MapView::EndSelectionBatch() {
    m_view->SetSelectionFlags(0, kSelectionAdds);
    RefreshMap();
}

void MapView::EndSelectionBatchAndZoom(int scale, int farthestScale) {
    EndSelectionBatch();
    ZoomToSelection(scale, farthestScale);
}

void MapView::ZoomToSelection(int scale, int farthestScale) {
    if (!Handle())
        return;
    if (scale <= 0 || farthestScale < scale)
        scale = farthestScale = 0;

    const GeoRect before = GetVisibleExtent();
    const ZoomTarget target = m_view->GetSelectionCount() > 0 ? ZoomTarget::Selected : ZoomTarget::Both;
    m_view->ZoomToSelection(target, scale, farthestScale, kMarginPercent, false);

    // A map that has moved has just been drawn.
    if (GetVisibleExtent().IsEqual(before))
        RefreshMap();
}

bool MapView::CanClearSelection() const {
    if (m_view->GetSelectionCount() > 0 || m_view->GetIdentified(nullptr, nullptr))
        return true;
    const auto path = m_routeGraphic ? m_routeGraphic->GetPath() : nullptr;
    return path && path->IsPublicTransport() && path->GetLineCount() > 0;
}

void MapView::ClearSelection(bool clearTransport) {
    m_view->ClearIdentified(kQuietly);
    m_view->ClearSelection(kQuietly);
    if (const auto path = GetTransportRoutePath(false, false, false); path && clearTransport)
        path->ClearParts();
    RefreshMap();
}

void MapView::SetSelectionColor(COLORREF colour) {
    m_project.GetSelectionSet().GetLayerSelection(nullptr)->SetColor(colour);
    RefreshMap();
}
