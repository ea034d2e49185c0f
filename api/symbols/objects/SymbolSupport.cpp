#include "api/symbols/objects/SymbolSupport.h"

#include "api/util/MapDevice.h"
#include "api/util/values/PointLists.h"
#include "core/Exceptions.h"
#include "core/drawing/DcStateGuard.h"
#include "map/engine/device/JQSimpleDrawDevice.h"
#include "platform/drawing/Drawing.h"

using namespace jqMap;
using namespace VeskCore;

namespace VeskUtil {

namespace {

std::vector<int> RequirePartSizes(const VARIANT& list, std::size_t pointCount) {
    std::vector<int> sizes;
    if (const HRESULT read = FillPartContainer(sizes, list); read != S_OK)
        RefuseCall(read);

    for (const int size : sizes) {
        RequireArgument(size >= 0 && static_cast<std::size_t>(size) <= pointCount);
        pointCount -= size;
    }
    return sizes;
}

} // namespace

HRESULT ScalableSymbol::get_Scalable(VARIANT_BOOL* scalable) {
    return ApiResult(scalable, [&] { return m_scalable; });
}

HRESULT ScalableSymbol::put_Scalable(VARIANT_BOOL scalable) {
    return Keep(m_scalable, scalable != VARIANT_FALSE);
}

HRESULT ScalableSymbol::get_ReferenceScale(LONG* scale) {
    return ApiResult(scale, [&] { return m_referenceScale; });
}

HRESULT ScalableSymbol::put_ReferenceScale(LONG scale) {
    return Keep(m_referenceScale, scale);
}

HRESULT ScalableSymbol::get_MinScale(LONG* scale) {
    return ApiResult(scale, [&] { return m_minScale; });
}

HRESULT ScalableSymbol::put_MinScale(LONG scale) {
    return Keep(m_minScale, scale);
}

HRESULT ScalableSymbol::get_MaxScale(LONG* scale) {
    return ApiResult(scale, [&] { return m_maxScale; });
}

HRESULT ScalableSymbol::put_MaxScale(LONG scale) {
    return Keep(m_maxScale, scale);
}

int ScalableSymbol::ScaleLength(IJQDevice& device, int scale, int tenths) const {
    // The API's smallest scale is the engine's largest denominator.
    const SymbolScale rule{
        .reference = m_scalable ? m_referenceScale : 0, .maximum = m_minScale, .minimum = m_maxScale, .scale = scale};
    return device.GetGraphLibScale()->ScaleLength(tenths, scale == 0 ? &kFixedSymbolScale : &rule);
}

HRESULT TransparentSymbol::get_Transparency(BYTE* alpha) {
    return ApiResult(alpha, [&] { return m_alpha; });
}

HRESULT TransparentSymbol::put_Transparency(BYTE alpha) {
    return Keep(m_alpha, alpha);
}

AggCanvas::Colour TransparentSymbol::WithAlpha(COLORREF colour) const {
    return {GetRValue(colour), GetGValue(colour), GetBValue(colour), m_alpha};
}

IJQDevice& RequireMapDevice(IMapDevice* device) {
    RequireArgument(device);
    IJQDevice* own = ReadMapDevice(device);
    if (!own)
        throw Tesvil::exception("unknown device");
    return *own;
}

std::vector<tagGeoPoint> RequirePoints(const VARIANT& list) {
    std::vector<tagGeoPoint> points;
    if (const HRESULT read = FillPointContainer(points, list); read != S_OK)
        RefuseCall(read);
    return points;
}

std::vector<POINT> MapPointsToDevice(IJQDevice& device, std::span<const tagGeoPoint> points) {
    std::vector<POINT> pixels(points.size());
    device.GetTransform()->MapToDevice(points.data(), pixels.data(), points.size());
    return pixels;
}

int PixelUnitOf(IJQDevice& device) {
    POINT unit{};
    device.GetGraphLibScale()->ScalePointByDpi(unit, {1, 1});
    return unit.x;
}

HRESULT DrawParts(IMapDevice* device, const VARIANT& points, const VARIANT& sizes, const PartsDrawer& draw) {
    return ApiCall([&] {
        IJQDevice& target = RequireMapDevice(device);
        const std::vector<POINT> pixels = MapPointsToDevice(target, RequirePoints(points));
        const std::vector<int> partSizes = RequirePartSizes(sizes, pixels.size());
        draw(target, target.GetTransform()->GetScale(), {pixels, partSizes});
    });
}

void DrawSamplePart(HDC dc, const RECT& rect, std::span<const POINT> points, const PartsDrawer& draw) {
    const DcStateGuard state(dc);
    IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);

    JQSimpleDrawDevice device(dc, rect);
    const int sizes[] = {static_cast<int>(points.size())};
    draw(device, 0, {points, sizes});
}

} // namespace VeskUtil
