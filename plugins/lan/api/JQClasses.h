#pragma once

#include "api/idl/Geometry.h"
#include "plugins/lan/api/JQCommon.h"
#include "plugins/shared/api/MapRecords.h"

// Points and rectangles: records to reckon with, and the objects in which they go to the program.

namespace LumoLan {

/// A point of a screen or printer; also a size, whose width is X.
struct TDevPointRec {
    LONG X = 0;
    LONG Y = 0;
    bool operator==(const TDevPointRec&) const = default;
};

struct TDevRectRec {
    LONG MinX = 0;
    LONG MinY = 0;
    LONG MaxX = 0;
    LONG MaxY = 0;
    bool operator==(const TDevRectRec&) const = default;
};

class TJQMapPoint : public ExtendedObject<TJQImplementor, VeskCore::IMapPoint> {
public:
    explicit TJQMapPoint(const TMapPointRec& point = {}) : Point(point) {}

    HRESULT get_X(double* x) override;
    HRESULT put_X(double x) override;
    HRESULT get_Y(double* y) override;
    HRESULT put_Y(double y) override;
    HRESULT Set(double x, double y) override;

    TMapPointRec Point;

protected:
    ~TJQMapPoint() override = default;
};

class TJQDevPoint : public ExtendedObject<TJQImplementor, VeskCore::IDevPoint, VeskCore::IDevSize> {
public:
    explicit TJQDevPoint(const TDevPointRec& point = {}) : Point(point) {}

    HRESULT get_X(LONG* x) override;
    HRESULT put_X(LONG x) override;
    HRESULT get_Y(LONG* y) override;
    HRESULT put_Y(LONG y) override;
    HRESULT get_Width(LONG* width) override { return get_X(width); }
    HRESULT put_Width(LONG width) override { return put_X(width); }
    HRESULT get_Height(LONG* height) override { return get_Y(height); }
    HRESULT put_Height(LONG height) override { return put_Y(height); }
    /// Of both interfaces.
    HRESULT Set(LONG x, LONG y) override;

    TDevPointRec Point;

protected:
    ~TJQDevPoint() override = default;
};

/// Keeps a rectangle as it is given, even with its corners the wrong way round. Min and Max are copies.
template <class Interface, class Record, class CornerInterface, class Corner>
class TJQRect : public ExtendedObject<TJQImplementor, Interface> {
public:
    using Number = decltype(Record::MinX);

    explicit TJQRect(const Record& rect = {}) : Rect(rect) {}

    HRESULT get_Min(CornerInterface** corner) override { return NewCorner(corner, Rect.MinX, Rect.MinY); }
    HRESULT get_Max(CornerInterface** corner) override { return NewCorner(corner, Rect.MaxX, Rect.MaxY); }
    HRESULT get_MinX(Number* x) override { return Get(x, Rect.MinX); }
    HRESULT put_MinX(Number x) override { return Set(x, Rect.MinY, Rect.MaxX, Rect.MaxY); }
    HRESULT get_MinY(Number* y) override { return Get(y, Rect.MinY); }
    HRESULT put_MinY(Number y) override { return Set(Rect.MinX, y, Rect.MaxX, Rect.MaxY); }
    HRESULT get_MaxX(Number* x) override { return Get(x, Rect.MaxX); }
    HRESULT put_MaxX(Number x) override { return Set(Rect.MinX, Rect.MinY, x, Rect.MaxY); }
    HRESULT get_MaxY(Number* y) override { return Get(y, Rect.MaxY); }
    HRESULT put_MaxY(Number y) override { return Set(Rect.MinX, Rect.MinY, Rect.MaxX, y); }
    HRESULT get_Width(Number* width) override { return Get(width, Rect.MaxX - Rect.MinX); }
    HRESULT get_Height(Number* height) override { return Get(height, Rect.MaxY - Rect.MinY); }
    HRESULT Set(Number minX, Number minY, Number maxX, Number maxY) override {
        Rect = {minX, minY, maxX, maxY};
        return S_OK;
    }

    Record Rect;

protected:
    ~TJQRect() override = default;

private:
    static HRESULT Get(Number* out, Number value) {
        return ApiResult(out, [&] { return value; });
    }
    static HRESULT NewCorner(CornerInterface** out, Number x, Number y) {
        return ApiResult(out, [&] { return Create<Corner>(decltype(Corner::Point){x, y}); });
    }
};

using TJQMapRect = TJQRect<VeskCore::IMapRect, TMapRectRec, VeskCore::IMapPoint, TJQMapPoint>;
using TJQDevRect = TJQRect<VeskCore::IDevRect, TDevRectRec, VeskCore::IDevPoint, TJQDevPoint>;

TDevPointRec DevPointFromIntf(VeskCore::IDevPoint* point);
TDevPointRec DevSizeFromIntf(VeskCore::IDevSize* size);
TDevRectRec DevRectFromIntf(VeskCore::IDevRect* rect);

ComPtr<VeskCore::IMapPoint> MapPointToIntf(const TMapPointRec& point);
ComPtr<VeskCore::IDevPoint> DevPointToIntf(const TDevPointRec& point);
ComPtr<VeskCore::IMapRect> MapRectToIntf(const TMapRectRec& rect);
ComPtr<VeskCore::IDevRect> DevRectToIntf(const TDevRectRec& rect);

constexpr TMapPointRec MapRectMin(const TMapRectRec& rect) {
    return {rect.MinX, rect.MinY};
}
constexpr TMapPointRec MapRectMax(const TMapRectRec& rect) {
    return {rect.MaxX, rect.MaxY};
}
constexpr TMapPointRec MapRectSize(const TMapRectRec& rect) {
    return {rect.MaxX - rect.MinX, rect.MaxY - rect.MinY};
}
constexpr TDevPointRec DevRectMin(const TDevRectRec& rect) {
    return {rect.MinX, rect.MinY};
}
constexpr TDevPointRec DevRectMax(const TDevRectRec& rect) {
    return {rect.MaxX, rect.MaxY};
}
constexpr TDevPointRec DevRectSize(const TDevRectRec& rect) {
    return {rect.MaxX - rect.MinX, rect.MaxY - rect.MinY};
}

} // namespace LumoLan
