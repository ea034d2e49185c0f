#include "map/ui/marks/VeskMapInfoLayer.h"

#include "api/util/rasters/Rasters.h"
#include "city/CentroidCache.h"
#include "city/City.h"
#include "core/log/Log.h"
#include "map/engine/device/JQTransformationDevice.h"
#include "map/engine/geometry/GeoComplex.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/LayerVisibility.h"
#include "map/view/ViewGeometry.h"
#include "platform/Rect.h"

// How the layer draws its marks.

using namespace jqMap;
using namespace MapInfoLayerDetails;
using namespace VeskCore;

namespace {

/// A block that cannot tell counts as shown.
bool SaysHidden(HRESULT result, VARIANT_BOOL visible) {
    return SUCCEEDED(result) && visible == VARIANT_FALSE;
}

bool HasHiddenItself(IMapInfoLayerBlock& block) {
    VARIANT_BOOL visible = VARIANT_TRUE;
    const HRESULT result = block.get_VisibleState(&visible);
    return SaysHidden(result, visible);
}

bool IsHiddenAt(IMapInfoLayerBlockProp& block, int scale, DeviceType deviceType) {
    VARIANT_BOOL visible = VARIANT_TRUE;
    const HRESULT result = block.CheckVisible(scale, deviceType, &visible);
    return SaysHidden(result, visible);
}

void RememberAsHidden(const std::wstring& tag) try {
    WriteLayerVisibleState(tag, false);
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"MapView") << "can't keep the state of " << tag << ": " << error.what();
}

RasterPtr PlainRasterOf(const ComPtr<IUnknown>& icon) try {
    return VeskUtil::ReadRaster(VeskUtil::PickRasterForSize(icon, kPlainIconSize.cx, kPlainIconSize.cy));
} catch (const std::exception&) {
    return nullptr;
}

/// How many of the device's pixels go to one of the transformation.
double OversamplingOf(IJQDevice& device, const IJQDeviceTransformation& transform) {
    const double width = Width(DeviceRectOf(transform));
    return width > 0 ? std::max(Width(DeviceRectOf(*device.GetTransform())) / width, 1.0) : 1;
}

RECT Scaled(const RECT& rect, double factor) {
    const auto scaled = [factor](LONG length) { return static_cast<LONG>(length * factor); };
    return {scaled(rect.left), scaled(rect.top), scaled(rect.right), scaled(rect.bottom)};
}

} // namespace

bool VeskMapInfoLayer::HasSymbolKind(int kind) const {
    return kind == kPartPoints;
}

void VeskMapInfoLayer::Draw(IJQDevice& device, DrawTarget target) {
    if (target == DrawTarget::ForeignDC)
        return;
    const bool intoWindow = IsWindowDevice(device, target);
    if (intoWindow) {
        m_hits.clear();
        m_storage->OnWindowDrawn();
    }

    FollowHiddenBlocks();
    if (m_storage->IsEmpty())
        return;

    IconLayout layout = LayOut(device, target);
    DrawPoints(device, layout, intoWindow);
}

IconLayout VeskMapInfoLayer::LayOut(IJQDevice& device, DrawTarget target) const {
    const int scale = device.GetTransform()->GetScale();
    IconLayout layout(FindShownBlocks(scale, VeskUtil::CheckDrawType(static_cast<int>(target))), m_moreIcon, scale);
    m_storage->ForEachPointInRect(VisibleRectOf(device), [&](const PointInfo& point) { layout.AddPoint(point); });
    return layout;
}

std::vector<RECT> VeskMapInfoLayer::GetReservedPlaces(IJQDevice& device) {
    std::vector<RECT> places;
    if (IsWindowDevice(device, DrawTarget::Screen)) {
        std::ranges::transform(m_hits, std::back_inserter(places), &IconHit::rect);
        return places;
    }
    const bool raised = m_baseLayer.IsRaised(device);
    const MarkPainter painter(device, m_connectors);
    for (const IconPlacement& icon : LayOut(device, DrawTarget::Screen).TakePlacements())
        places.push_back(
            painter.GetPlace(icon, FindAnchor(*device.GetTransform(), raised, icon.point->id, icon.point->position)));
    return places;
}

bool VeskMapInfoLayer::IsWindowDevice(IJQDevice& device, DrawTarget target) const {
    // Other views of the project draw for the screen too.
    return target == DrawTarget::Screen && VisibleRectOf(device).IsEqual(m_map.GetVisibleExtent());
}

void VeskMapInfoLayer::FollowHiddenBlocks() {
    for (const auto& [serial, record] : std::map(m_blocks)) {
        if (record->visible && HasHiddenItself(*record->block.Get())) {
            record->visible = false;
            RememberAsHidden(record->tag);
        }
    }
}

IconLayout::ShownBlocks VeskMapInfoLayer::FindShownBlocks(int scale, DeviceType deviceType) const {
    IconLayout::ShownBlocks shown;
    for (const auto& [serial, record] : std::map(m_blocks))
        if (record->visible && !(record->blockProp && IsHiddenAt(*record->blockProp.Get(), scale, deviceType)))
            shown.emplace(serial, PlainRasterOf(record->icon));
    return shown;
}

void VeskMapInfoLayer::DrawPoints(IJQDevice& device, IconLayout& layout, bool intoWindow) {
    // The window's own pixels place the marks, so that they do not move when antialiasing comes and goes.
    const IJQDeviceTransformation& transform = intoWindow ? *TransformOf(m_map.GetView()) : *device.GetTransform();
    const double oversampling = OversamplingOf(device, transform);
    const bool raised = m_baseLayer.IsRaised(device);

    MarkPainter painter(device, m_connectors);
    for (const IconPlacement& icon : layout.TakePlacements()) {
        const PointInfo& point = *icon.point;
        const POINT anchor = FindAnchor(transform, raised, point.id, point.position);
        const POINT drawnAt{ToCoordinate(anchor.x * oversampling), ToCoordinate(anchor.y * oversampling)};
        const RECT drawn = painter.DrawMarker(icon, drawnAt);
        if (!intoWindow)
            continue;

        const int serial = icon.block.serial;
        m_hits.push_back({Scaled(drawn, 1 / oversampling), serial, point.position,
                          serial == kMoreIconSerial ? layout.CollectBlocksAt(point) : std::vector<int>()});
    }
}

RECT VeskMapInfoLayer::FindPlaceOf(const RasterList& icon, int id, tagGeoPoint position) const {
    const IJQMapView& view = m_map.GetView();
    const bool raised = m_baseLayer.IsRaised(*view.GetTransformationDevice());
    const POINT anchor = FindAnchor(*TransformOf(view), raised, id, position);
    const RasterPtr& raster = ChooseRasterForScale(icon, view.GetCurrentScale());
    return PlaceOfIcon(anchor, {raster->GetWidth(), raster->GetHeight()});
}

POINT VeskMapInfoLayer::FindAnchor(const IJQDeviceTransformation& transform, bool raised, int id,
                                   tagGeoPoint position) const {
    if (!raised)
        return MapToDevice(transform, position);
    // A block may have marked a feature that is none of the base layer's.
    CentroidCache* heights = m_map.GetCity().GetCentroidCache().GetByLayer(&m_baseLayer);
    std::int32_t height = 0;
    if (heights && !heights->GetValue(id, height, false) && m_baseLayer.GetObject(id))
        heights->GetValue(id, height);
    return MapToDevice(transform, RaisedPoint(GetProject(), position, height));
}
