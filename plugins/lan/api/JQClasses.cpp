#include "plugins/lan/api/JQClasses.h"

using namespace VeskCore;

namespace LumoLan {

HRESULT TJQMapPoint::get_X(double* x) {
    return ApiResult(x, [&] { return Point.X; });
}
HRESULT TJQMapPoint::put_X(double x) {
    return Set(x, Point.Y);
}
HRESULT TJQMapPoint::get_Y(double* y) {
    return ApiResult(y, [&] { return Point.Y; });
}
HRESULT TJQMapPoint::put_Y(double y) {
    return Set(Point.X, y);
}
HRESULT TJQMapPoint::Set(double x, double y) {
    Point = {x, y};
    return S_OK;
}

HRESULT TJQDevPoint::get_X(LONG* x) {
    return ApiResult(x, [&] { return Point.X; });
}
HRESULT TJQDevPoint::put_X(LONG x) {
    return Set(x, Point.Y);
}
HRESULT TJQDevPoint::get_Y(LONG* y) {
    return ApiResult(y, [&] { return Point.Y; });
}
HRESULT TJQDevPoint::put_Y(LONG y) {
    return Set(Point.X, y);
}
HRESULT TJQDevPoint::Set(LONG x, LONG y) {
    Point = {x, y};
    return S_OK;
}

TDevPointRec DevPointFromIntf(IDevPoint* point) {
    return {Ask(point, &IDevPoint::get_X), Ask(point, &IDevPoint::get_Y)};
}

TDevPointRec DevSizeFromIntf(IDevSize* size) {
    return {Ask(size, &IDevSize::get_Width), Ask(size, &IDevSize::get_Height)};
}

TDevRectRec DevRectFromIntf(IDevRect* rect) {
    return {Ask(rect, &IDevRect::get_MinX), Ask(rect, &IDevRect::get_MinY), Ask(rect, &IDevRect::get_MaxX),
            Ask(rect, &IDevRect::get_MaxY)};
}

ComPtr<IMapPoint> MapPointToIntf(const TMapPointRec& point) {
    return Create<TJQMapPoint>(point).Get();
}

ComPtr<IDevPoint> DevPointToIntf(const TDevPointRec& point) {
    return Create<TJQDevPoint>(point).Get();
}

ComPtr<IMapRect> MapRectToIntf(const TMapRectRec& rect) {
    return Create<TJQMapRect>(rect).Get();
}

ComPtr<IDevRect> DevRectToIntf(const TDevRectRec& rect) {
    return Create<TJQDevRect>(rect).Get();
}

} // namespace LumoLan
