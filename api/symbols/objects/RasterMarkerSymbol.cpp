#include "api/symbols/objects/SymbolSupport.h"
#include "api/util/rasters/Rasters.h"
#include "api/util/values/Geometry.h"
#include "core/Exceptions.h"
#include "map/engine/device/JQSimpleDrawDevice.h"
#include "map/engine/project/MarkerPile.h"
#include "platform/Rect.h"
#include "platform/drawing/Drawing.h"
#include "platform/drawing/pictures/Transforms.h"
#include "platform/objects/Object.h"

#include <cstring>
#include <numeric>

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

constexpr LONG kFullTurn = 360;

/// With its colours multiplied by alpha before the turn, so that the new corners are clear and the edges not dark.
std::shared_ptr<const MarkerPicture> MakeTurnedPicture(fipWinImage image, LONG angle) {
    image.convertTo32Bits();
    Platform::Premultiply(image);
    if (angle != 0)
        image = Platform::Turned(image, angle);
    auto picture = std::make_unique<MemoryBitmap>();
    if (!image.isValid() || !picture->Create(nullptr, image.getWidth(), image.getHeight()))
        throw Tesvil::exception("can't rotate the marker's picture");

    std::memcpy(picture->GetBits(), image.Row(0).data(), picture->GetPixels().size_bytes());
    return std::make_shared<MarkerPicture>(std::move(picture));
}

/// In whole pixels, and small enough to be added up.
LONG PartOf(LONG length, double fraction) {
    constexpr int kLimit = IJQDeviceTransformation::kCoordinateLimit;
    return std::clamp(ToCoordinate(fraction * length), -kLimit, kLimit);
}

int ReachOf(double hotSpot, LONG length) {
    return ToCoordinate(
        std::min((std::abs(hotSpot - 0.5) + 0.5) * length + 0.5, double{IJQDeviceTransformation::kCoordinateLimit}));
}

class RasterMarkerSymbol final : public Object<IRasterMarkerSymbol, ScalableSymbol, Private::IMarkerSymbolInternal> {
public:
    RasterMarkerSymbol(ComPtr<IRaster> raster, double rasterScale)
        : m_raster(std::move(raster)), m_rasterScale(rasterScale) {}

    HRESULT get_Angle(LONG* angle) override {
        return ApiResult(angle, [&] { return m_angle; });
    }

    HRESULT put_Angle(LONG degrees) override {
        const LONG angle = (degrees % kFullTurn + kFullTurn) % kFullTurn;
        if (angle != m_angle)
            m_picture.reset();
        return Keep(m_angle, angle);
    }

    HRESULT get_HotSpotX(double* x) override {
        return ApiResult(x, [&] { return m_hotSpotX; });
    }
    HRESULT get_HotSpotY(double* y) override {
        return ApiResult(y, [&] { return m_hotSpotY; });
    }
    HRESULT SetHotSpot(double x, double y) override {
        m_hotSpotX = x;
        m_hotSpotY = y;
        return S_OK;
    }

    HRESULT SetRaster(IRaster* raster, double scale) override {
        return ApiCall([&] {
            RequireArgument(raster);
            m_raster = raster;
            m_rasterScale = scale;
            m_picture.reset();
        });
    }

    HRESULT GetMarkerSize(IMapDevice* device, IDevSize** size) override {
        return ApiResult(size, [&] {
            IJQDevice& target = RequireMapDevice(device);
            return MakeDevSizeRO(GetMarkerSize(target, target.GetTransform()->GetScale()));
        });
    }

    HRESULT Draw(IMapDevice* device, VARIANT points, VARIANT, VARIANT) override {
        return ApiCall([&] {
            IJQDevice& target = RequireMapDevice(device);
            MarkerPile pile(target);
            DrawMarkers(pile, target.GetTransform()->GetScale(), MapPointsToDevice(target, RequirePoints(points)));
            pile.Draw();
        });
    }

    HRESULT DrawSample(HDC dc, IDevRect* area) override {
        return ApiCall([&] {
            RequireArgument(dc && area);
            const RECT rect = ReadDevRect(area);
            JQSimpleDrawDevice device(dc, rect);
            MarkerPile pile(device);
            const POINT centre{std::midpoint(rect.left, rect.right), std::midpoint(rect.top, rect.bottom)};
            DrawMarkers(pile, 0, {&centre, 1});
            pile.Draw();
        });
    }

    HRESULT CloneHighlighted(OLE_COLOR colour, ISymbol** result) override {
        return ApiResult(result, [&]() -> std::optional<ComPtr<ISymbol>> {
            const auto raster = Ask(m_raster, &IRaster::Clone).As<Private::IRasterInternal>();
            if (!raster)
                return std::nullopt;
            raster->Highlight(colour);

            const auto clone = MakeObject<RasterMarkerSymbol>(raster, m_rasterScale);
            clone->m_angle = m_angle;
            clone->SetHotSpot(m_hotSpotX, m_hotSpotY);
            return clone;
        });
    }

    HRESULT IsPointInside(IMapDevice* device, IMapPoint* position, VARIANT points, VARIANT, VARIANT,
                          VARIANT_BOOL* inside) override {
        return ApiCall([&] {
            RequireArgument(position);
            IJQDevice& target = RequireMapDevice(device);
            return ApiResult(inside, [&] { return HitTest(target, ReadMapPoint(position), RequirePoints(points)); });
        });
    }

    Private::MarkerExtent DrawMarkers(MarkerPile& pile, int scale, std::span<const POINT> hotSpots) override {
        const SIZE size = GetMarkerSize(pile.GetDevice(), scale);
        if (size.cx <= 0 || size.cy <= 0)
            return {size, 0};
        if (m_picture)
            for (const POINT& hotSpot : hotSpots)
                pile.AddPicture(m_picture, RectAround(hotSpot, size));
        return {size, std::max(ReachOf(m_hotSpotX, size.cx), ReachOf(m_hotSpotY, size.cy))};
    }

    void AddPlaces(IJQDevice& device, int scale, std::span<const POINT> hotSpots, std::vector<RECT>& places) override {
        const SIZE size = GetMarkerSize(device, scale);
        if (m_picture && size.cx > 0 && size.cy > 0)
            for (const POINT& hotSpot : hotSpots)
                places.push_back(RectAround(hotSpot, size));
    }

    bool HitTest(IJQDevice& device, tagGeoPoint position, std::span<const tagGeoPoint> points) override {
        const SIZE size = GetMarkerSize(device, device.GetTransform()->GetScale());
        const POINT pixel = MapPointsToDevice(device, {&position, 1}).front();
        return std::ranges::any_of(MapPointsToDevice(device, points), [&](POINT hotSpot) {
            const RECT rect = RectAround(hotSpot, size);
            return PtInRect(&rect, pixel);
        });
    }

private:
    SIZE GetMarkerSize(IJQDevice& device, int scale) {
        const SIZE own = ProvidePicture();
        POINT shown{};
        device.GetGraphLibScale()->ScalePointByDpi(shown, {own.cx, own.cy});
        const auto length = [&](LONG pixels) {
            if (!IsScalable())
                return pixels;
            return ScaleLength(device, scale, device.GetGraphLibScale()->FromDevicePixels(pixels));
        };
        return {length(shown.x), length(shown.y)};
    }

    /// Gives its size. A plug-in's own raster has a size, and no picture.
    SIZE ProvidePicture() {
        if (!m_picture)
            if (const auto raster = ReadRaster(m_raster))
                m_picture = MakeTurnedPicture(*raster->GetImage(), m_angle);
        if (m_picture)
            return m_picture->GetSize();

        const SIZE size = ReadDevSize(Ask(m_raster, &IRaster::get_Size));
        return {PartOf(size.cx, 1), PartOf(size.cy, 1)};
    }

    RECT RectAround(POINT hotSpot, SIZE size) const {
        const LONG left = hotSpot.x - PartOf(size.cx, m_hotSpotX), top = hotSpot.y - PartOf(size.cy, m_hotSpotY);
        return {left, top, left + size.cx, top + size.cy};
    }

    ComPtr<IRaster> m_raster;
    double m_rasterScale;
    LONG m_angle = 0;
    double m_hotSpotX = 0.5;
    double m_hotSpotY = 0.5;
    /// The raster as it is turned; made when it is first needed.
    std::shared_ptr<const MarkerPicture> m_picture;
};

} // namespace

ComPtr<IRasterMarkerSymbol> CreateRasterMarkerSymbol(IRaster* raster, double rasterScale) {
    return MakeObject<RasterMarkerSymbol>(raster, rasterScale);
}

} // namespace VeskUtil
