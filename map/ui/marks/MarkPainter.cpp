#include "map/ui/marks/MarkPainter.h"

#include "api/util/rasters/Rasters.h"
#include "api/util/rasters/ResourceRasterLoader.h"
#include "map/engine/device/GdiObject.h"
#include "map/engine/device/IJQDevice.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/WinImage.h"

using jqMap::JQRaster;

namespace MapInfoLayerDetails {
namespace {

/// Offsets are from the centre of a plain icon, y growing downwards: to the satellite's centre, and to the nearest
/// corner or side of its connector.
struct SlotGeometry {
    POINT icon;
    POINT connector;
    int connectorPicture;
};

constexpr SlotGeometry kSlotGeometry[kSlotCount] = {
    {{0, 0}, {0, 0}, 0},         // Centre
    {{18, 18}, {5, 5}, 373},     // BelowRight
    {{0, 24}, {0, 8}, 367},      // Below
    {{-18, 18}, {-5, 5}, 374},   // BelowLeft
    {{-24, 0}, {-8, 0}, 370},    // Left
    {{-18, -18}, {-5, -5}, 372}, // AboveLeft
    {{0, -24}, {0, -8}, 369},    // Above
    {{18, -18}, {5, -5}, 371},   // AboveRight
    {{24, 0}, {8, 0}, 368},      // Right
};

const SlotGeometry& GeometryOf(Slot slot) {
    return kSlotGeometry[static_cast<int>(slot)];
}

double ZoomOf(jqMap::IJQDevice& device) {
    constexpr int kLength = 1000;
    POINT scaled{kLength, kLength};
    if (jqMap::IJQDeviceGraphLibScale* scale = device.GetGraphLibScale())
        scale->ScalePointByDpi(scaled, scaled);
    return std::max(double(scaled.x) / kLength, 1.0);
}

/// Moves an offset outwards by what the centre icon has more than a plain one.
int Widened(int offset, int centreSide, int plainSide) {
    const int growth = centreSide / 2 - plainSide / 2;
    return offset == 0 ? 0 : offset > 0 ? offset + growth : offset - growth;
}

POINT Widened(POINT offset, SIZE centreSize) {
    return {Widened(offset.x, centreSize.cx, kPlainIconSize.cx), Widened(offset.y, centreSize.cy, kPlainIconSize.cy)};
}

/// Where a connector of that length begins, so that it leads away from the centre.
int ConnectorStart(int direction, int offset, int length) {
    return direction == 0 ? -length / 2 : direction > 0 ? offset : offset - length;
}

} // namespace

Connectors LoadConnectors() {
    Connectors connectors;
    for (int slot = 0; slot < kSlotCount; ++slot)
        if (const int picture = kSlotGeometry[slot].connectorPicture)
            connectors[slot] = VeskUtil::ReadRaster(GetDefaultRasterLoader().CreateRaster(picture));
    return connectors;
}

/// A raster made ready for blending.
class MarkPainter::Picture {
public:
    explicit Picture(const JQRaster& raster)
        : m_size{raster.GetWidth(), raster.GetHeight()}, m_bitmap(raster.GetImage()->createBitmap()),
          m_dc(CreateCompatibleDC(nullptr)) {
        SelectObject(m_dc, m_bitmap.get());
    }
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;
    ~Picture() { DeleteDC(m_dc); }

    void Draw(HDC dc, const RECT& rect) const {
        constexpr BLENDFUNCTION kByOwnAlpha{AC_SRC_OVER, 0, 255, AC_SRC_ALPHA};
        if (m_bitmap)
            AlphaBlend(dc, rect.left, rect.top, Width(rect), Height(rect), m_dc, 0, 0, m_size.cx, m_size.cy,
                       kByOwnAlpha);
    }

private:
    const SIZE m_size;
    const jqMap::GdiObject m_bitmap;
    const HDC m_dc;
};

MarkPainter::MarkPainter(jqMap::IJQDevice& device, const Connectors& connectors)
    : m_dc(DeviceContextOf(device)), m_zoom(ZoomOf(device)), m_connectors(connectors) {}

MarkPainter::~MarkPainter() = default;

RECT MarkPainter::DrawMarker(const IconPlacement& icon, POINT anchor) {
    if (!icon.raster)
        return {};

    const RECT rect = GetPlace(icon, anchor);
    DrawConnector(icon.slot, GetCentre(anchor, icon.centreSize), icon.centreSize);
    Draw(*icon.raster, rect);
    return rect;
}

RECT MarkPainter::GetPlace(const IconPlacement& icon, POINT anchor) const {
    SIZE size{icon.raster->GetWidth(), icon.raster->GetHeight()};
    if (icon.slot != Slot::Centre)
        size = {std::min(size.cx, kPlainIconSize.cx), std::min(size.cy, kPlainIconSize.cy)};

    const POINT centre = GetCentre(anchor, icon.centreSize);
    const POINT offset = Widened(GeometryOf(icon.slot).icon, icon.centreSize);
    RECT rect{0, 0, ToDevice(size.cx), ToDevice(size.cy)};
    OffsetRect(&rect, centre.x + ToDevice(offset.x - size.cx / 2), centre.y + ToDevice(offset.y - size.cy / 2));
    return rect;
}

POINT MarkPainter::GetCentre(POINT anchor, SIZE centreSize) const {
    return {anchor.x, centreSize == kPlainIconSize ? anchor.y : anchor.y - ToDevice(centreSize.cy / 2)};
}

void MarkPainter::DrawConnector(Slot slot, POINT centre, SIZE centreSize) {
    const RasterPtr& connector = m_connectors[static_cast<int>(slot)];
    if (!connector)
        return;

    const SIZE size{connector->GetWidth(), connector->GetHeight()};
    const POINT direction = GeometryOf(slot).connector;
    const POINT offset = Widened(direction, centreSize);
    RECT rect{0, 0, ToDevice(size.cx), ToDevice(size.cy)};
    OffsetRect(&rect, centre.x + ToDevice(ConnectorStart(direction.x, offset.x, size.cx)),
               centre.y + ToDevice(ConnectorStart(direction.y, offset.y, size.cy)));
    Draw(*connector, rect);
}

void MarkPainter::Draw(const JQRaster& raster, const RECT& rect) {
    std::unique_ptr<Picture>& picture = m_pictures[&raster];
    if (!picture)
        picture = std::make_unique<Picture>(raster);
    picture->Draw(m_dc, rect);
}

} // namespace MapInfoLayerDetails
