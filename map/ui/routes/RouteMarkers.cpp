#include "map/ui/routes/RouteMarkers.h"

#include "api/util/rasters/RasterSets.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "core/text/Counts.h"
#include "map/engine/device/IJQDevice.h"
#include "map/ui/RouteSearchState.h"
#include "platform/drawing/WinImage.h"

using namespace jqMap;

namespace {

constexpr int kPictureDefaultStop = 324;
constexpr int kPicturePriority = 990;
constexpr POINT kStopHotSpot{12, 24};

std::shared_ptr<JQRaster> LoadPicture(int number) {
    return VeskUtil::ReadRaster(GetDefaultRasterLoader().CreateRaster(number));
}

POINT Scaled(IJQDevice& device, POINT screenPixels) {
    POINT pixels = screenPixels;
    if (IJQDeviceGraphLibScale* scale = device.GetGraphLibScale())
        scale->ScalePointByDpi(pixels, screenPixels);
    return pixels;
}

} // namespace

RECT RouteMarker::GetRect(IJQDevice& device, POINT place) const {
    if (!raster)
        return {};
    const POINT size = Scaled(device, {raster->GetWidth(), raster->GetHeight()});
    const POINT spot = Scaled(device, hotSpot);
    return {place.x - spot.x, place.y - spot.y, place.x - spot.x + size.x, place.y - spot.y + size.y};
}

void RouteMarker::Draw(IJQDevice& device, POINT place) const {
    if (raster)
        raster->GetImage()->draw(DeviceContextOf(device), GetRect(device, place));
}

std::vector<LetteredPoint> GetLetteredPoints(const IRoutePath& path) {
    std::vector<LetteredPoint> points;
    unsigned number = 0;
    for (int index = 0; index < path.GetPointCount(); ++index) {
        const std::optional<IRoutePath::Point> point = path.GetPoint(index);
        if (!point)
            continue;
        if (number == 0 && point->kind != RoutePointKind::Start)
            number = 1;
        points.push_back({index, point->place, point->selected, ColumnLabel(number++)});
    }
    return points;
}

std::vector<ViaPoint> GetViaPoints(const IRoutePath& path) {
    std::vector<ViaPoint> points;
    for (int leg = 0; leg < path.GetPointCount(); ++leg) {
        std::size_t index = 0;
        for (const tagGeoPoint place : path.GetPriorityPoints(leg))
            points.push_back({{static_cast<std::size_t>(leg), index++}, place});
    }
    return points;
}

RouteMarker GetStopMarker(RouteSearchState& search, const std::wstring& letters, bool selected) {
    const std::wstring name = L"vesk:bubble" + letters + (selected ? L"$" : L"");
    VeskUtil::ImageMapFromRasterSet pictures(search.GetTransportRasterSet());
    const auto raster = std::dynamic_pointer_cast<JQRaster>(pictures.Get(name));
    return {raster ? raster : LoadPicture(kPictureDefaultStop), kStopHotSpot};
}

RouteMarker LoadPriorityMarker() {
    const auto raster = LoadPicture(kPicturePriority);
    return {raster, raster ? POINT{raster->GetWidth() / 2, raster->GetHeight() / 2} : POINT{}};
}
