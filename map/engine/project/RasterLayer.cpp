#include "map/engine/project/RasterLayer.h"

#include "map/engine/device/IJQDevice.h"
#include "map/engine/device/JQRaster.h"
#include "map/engine/device/RasterIconTable.h"
#include "map/engine/project/IJQMapProject.h"
#include "map/engine/project/LabelLayout.h"
#include "map/engine/project/ProjectSchema.h"
#include "map/engine/project/ProjectXml.h"
#include "map/engine/project/RaisedPoints.h"
#include "map/engine/project/SelectionSetImpl.h"
#include "platform/drawing/WinImage.h"

namespace jqMap {
namespace {

constexpr double kBlankOverLetters = 2.5;

/// Keeps the pixels of an enlarged picture whole when a double-size bitmap is reduced.
int Aligned(int start, int drawnSize, int ownSize) {
    const int factor = std::abs(drawnSize / ownSize);
    return factor == 0 ? start : start - start % factor;
}

} // namespace

void RasterLayer::LoadAttributes(const XmlNode& node) {
    MarkerLayer::LoadAttributes(node);
    const std::string* path = FindAttributeNode(node, ProjectSchema::kLegendIconPath);
    m_legendIconPath = path ? std::optional(*path) : std::nullopt;
}

const std::string& RasterLayer::GetLegendIconPath() const {
    if (!m_legendIconPath)
        throw std::runtime_error("Icon path is not defined");
    return *m_legendIconPath;
}

const RasterLayer* RasterLayer::FindShownLayerOf(const GeoObject& object, int scale) {
    const auto* layer = dynamic_cast<const RasterLayer*>(&GetLayerOf(object));
    return layer && layer->IsShownAt(scale) ? layer : nullptr;
}

void RasterLayer::Draw(IJQDevice& device, DrawTarget) {
    const int scale = device.GetTransform()->GetScale();
    const SelectionSetImpl& selection = GetProject().GetSelectionSet();
    QueryObjects(VisibleRectOf(device), [&](const GeoObject& object) {
        if (!FindShownLayerOf(object, scale))
            return;
        const bool selected = selection.FindSelection(GetId(), object.GetObjectId()) != nullptr;
        DrawObject(object, device, selected ? Highlight::Selected : Highlight::None);
    });
}

void RasterLayer::CollectLabels(IJQDevice& device, LabelLayout& labels) {
    const int scale = labels.GetScale();
    QueryObjects(labels.GetSearchRect(0), [&](const GeoObject& object) {
        const RasterLayer* layer = FindShownLayerOf(object, scale);
        const auto raster = layer ? GetProject().GetRasterIcons().Lookup(layer->GetImageName(), scale, false) : nullptr;
        if (!raster)
            return;
        // The letters of its own name begin a little below their box.
        const double half = std::max(raster->GetWidth(), raster->GetHeight()) / 2.0 - kBlankOverLetters;
        const std::optional<GeoObject> raised = OnItsRoof(object, GetProject(), device);
        labels.AddSymbols(raised ? *raised : object, static_cast<int>(half / LabelMetrics::kPixelsPerTenth));
    });
}

void RasterLayer::DrawObject(const GeoObject& object, IJQDevice& device, Highlight mode) {
    const auto* layer = dynamic_cast<const RasterLayer*>(&GetLayerOf(object));
    if (!layer)
        return;
    auto& transform = *device.GetTransform();
    const GeoRect visible = VisibleRectOf(device);
    const bool raised = IsRaiseOn(device);
    for (const GeoComplex& part : object.GetParts()) {
        for (const tagGeoPoint& point : part.GetPoints()) {
            if (!visible.ContainsPoint(point))
                continue;
            const tagGeoPoint place = RaisedPoint(GetProject(), point, raised ? part.GetHeight() : 0);
            const POINT pixel = *transform.SetSinglePart(&place, 1);
            DrawMarkerAt(device, pixel.x, pixel.y, layer->GetImageName(), transform.GetScale(),
                         mode != Highlight::None);
        }
    }
}

void RasterLayer::DrawMarkerAt(IJQDevice& device, int x, int y, std::string_view imageName, int scale, bool selected) {
    const auto raster = GetProject().GetRasterIcons().Lookup(imageName, scale, selected);
    if (!raster)
        return;
    POINT size;
    device.GetGraphLibScale()->ScalePointByDpi(size, {raster->GetWidth(), raster->GetHeight()});
    const int left = Aligned(x - size.x / 2, size.x, raster->GetWidth());
    const int top = Aligned(y - size.y / 2, size.y, raster->GetHeight());
    raster->GetImage()->draw(DeviceContextOf(device), {left, top, left + size.x, top + size.y});
}

bool RasterLayer::Identify(IJQDevice& device, const tagGeoPoint& point, double tolerance, IIdentifyCallback& callback) {
    const int scale = device.GetTransform()->GetScale();
    const double reach = std::trunc(std::abs(tolerance) + 1) + (IsRaiseOn(device) ? kMaxRaise : 0);
    bool hit = false;
    QueryObjects(Inflated({point, point}, reach), [&](const GeoObject& object) {
        const RasterLayer* layer = FindShownLayerOf(object, scale);
        if (layer && layer->IsSelectable() && IsMarkerAt(object, device, layer->GetImageName(), point)) {
            hit = true;
            callback.OnObject(object);
        }
    });
    return !hit;
}

bool RasterLayer::Covers(const GeoObject& object, IJQDevice& device, const tagGeoPoint& point) {
    const auto* layer = dynamic_cast<const RasterLayer*>(&GetLayerOf(object));
    return layer && IsMarkerAt(object, device, layer->GetImageName(), point);
}

bool RasterLayer::IsMarkerAt(const GeoObject& object, IJQDevice& device, const std::string& imageName,
                             tagGeoPoint point) const {
    const auto& transform = *device.GetTransform();
    const auto raster = GetProject().GetRasterIcons().Lookup(imageName, transform.GetScale(), false);
    const auto part = std::ranges::find_if_not(object.GetParts(), &GeoComplex::IsEmpty);
    if (!raster || part == object.GetParts().end())
        return false;
    const tagGeoPoint centre =
        RaisedPoint(GetProject(), part->GetPoints()[0], IsRaiseOn(device) ? part->GetHeight() : 0);
    const POINT pixels[] = {{0, 0}, {raster->GetWidth(), raster->GetHeight()}};
    tagGeoPoint corners[2];
    transform.DeviceToMap(pixels, corners, 2);
    const tagGeoPoint half = PointScale(PointSub(corners[1], corners[0]), 0.5);
    return GeoRect(PointSub(centre, half), PointAdd(centre, half)).ContainsPoint(point);
}

} // namespace jqMap
