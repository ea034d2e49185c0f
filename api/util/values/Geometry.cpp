#include "api/util/values/Geometry.h"

#include "api/util/ApiCall.h"
#include "core/Exceptions.h"
#include "platform/objects/Object.h"

namespace VeskUtil {

using namespace VeskCore;
using jqMap::ToCoordinate;

namespace {

template <class Number>
HRESULT Give(Number* out, Number value) {
    return ApiResult(out, [&] { return value; });
}

template <class Number>
HRESULT Take(Number& field, Number value) {
    field = value;
    return S_OK;
}

template <class Interface, class NumberType>
class ReadOnlyPoint : public Object<Interface> {
public:
    using Number = NumberType;

    ReadOnlyPoint(Number x, Number y) : m_x(x), m_y(y) {}

    HRESULT get_X(Number* x) override { return Give(x, m_x); }
    HRESULT get_Y(Number* y) override { return Give(y, m_y); }
    HRESULT put_X(Number) override { return E_NOTIMPL; }
    HRESULT put_Y(Number) override { return E_NOTIMPL; }
    HRESULT Set(Number, Number) override { return E_NOTIMPL; }

    Number GetX() const override { return m_x; }
    Number GetY() const override { return m_y; }

protected:
    Number m_x;
    Number m_y;
};

template <class ReadOnly, class Number = typename ReadOnly::Number>
class WritablePoint final : public ReadOnly {
public:
    using ReadOnly::ReadOnly;

    HRESULT put_X(Number x) override { return Take(this->m_x, x); }
    HRESULT put_Y(Number y) override { return Take(this->m_y, y); }

    HRESULT Set(Number x, Number y) override {
        put_X(x);
        return put_Y(y);
    }
};

class MapPointRO : public ReadOnlyPoint<Private::IMapPointInternal, double> {
public:
    using ReadOnlyPoint::ReadOnlyPoint;

    jqMap::tagGeoPoint GetGeoPoint() const override { return {ToCoordinate(m_x), ToCoordinate(m_y)}; }
};

class DevPointRO : public ReadOnlyPoint<Private::IDevPointInternal, LONG> {
public:
    using ReadOnlyPoint::ReadOnlyPoint;

    POINT GetPoint() const override { return {m_x, m_y}; }
};

using MapPoint = WritablePoint<MapPointRO>;
using DevPoint = WritablePoint<DevPointRO>;

class DevSizeRO : public Object<Private::IDevSizeInternal> {
public:
    explicit DevSizeRO(SIZE size) : m_size(size) {}

    HRESULT get_Width(LONG* width) override { return Give(width, m_size.cx); }
    HRESULT get_Height(LONG* height) override { return Give(height, m_size.cy); }
    HRESULT put_Width(LONG) override { return E_NOTIMPL; }
    HRESULT put_Height(LONG) override { return E_NOTIMPL; }
    HRESULT Set(LONG, LONG) override { return E_NOTIMPL; }

    LONG GetWidth() const override { return m_size.cx; }
    LONG GetHeight() const override { return m_size.cy; }
    SIZE GetSize() const override { return m_size; }

protected:
    SIZE m_size;
};

class DevSize final : public DevSizeRO {
public:
    using DevSizeRO::DevSizeRO;

    HRESULT put_Width(LONG width) override { return Take(m_size.cx, width); }
    HRESULT put_Height(LONG height) override { return Take(m_size.cy, height); }
    HRESULT Set(LONG width, LONG height) override { return Take(m_size, SIZE{width, height}); }
};

double Span(double from, double to) {
    return to - from;
}

LONG Span(LONG from, LONG to) {
    return ToCoordinate(double(to) - from);
}

/// Whatever a rectangle refuses, its points refuse.
template <class Interface, class PointInterface, class Point, class Number = typename Point::Number>
class Rectangle : public Object<Interface> {
public:
    Rectangle(Number minX, Number minY, Number maxX, Number maxY)
        : m_min(MakeObject<Point>(minX, minY)), m_max(MakeObject<Point>(maxX, maxY)) {}

    HRESULT get_Min(PointInterface** point) override {
        return ApiResult(point, [&] { return m_min; });
    }

    HRESULT get_Max(PointInterface** point) override {
        return ApiResult(point, [&] { return m_max; });
    }

    HRESULT get_MinX(Number* x) override { return m_min->get_X(x); }
    HRESULT get_MinY(Number* y) override { return m_min->get_Y(y); }
    HRESULT get_MaxX(Number* x) override { return m_max->get_X(x); }
    HRESULT get_MaxY(Number* y) override { return m_max->get_Y(y); }
    HRESULT put_MinX(Number x) override { return m_min->put_X(x); }
    HRESULT put_MinY(Number y) override { return m_min->put_Y(y); }
    HRESULT put_MaxX(Number x) override { return m_max->put_X(x); }
    HRESULT put_MaxY(Number y) override { return m_max->put_Y(y); }
    HRESULT get_Width(Number* width) override { return Give(width, Span(m_min->GetX(), m_max->GetX())); }
    HRESULT get_Height(Number* height) override { return Give(height, Span(m_min->GetY(), m_max->GetY())); }

    HRESULT Set(Number minX, Number minY, Number maxX, Number maxY) override {
        const HRESULT result = m_min->Set(minX, minY);
        return result == S_OK ? m_max->Set(maxX, maxY) : result;
    }

protected:
    const ComPtr<Point> m_min;
    const ComPtr<Point> m_max;
};

template <class Point>
class MapRectOf final : public Rectangle<Private::IMapRectInternal, IMapPoint, Point> {
public:
    using MapRectOf::Rectangle::Rectangle;

    jqMap::GeoRect GetGeoRect() const override { return {this->m_min->GetGeoPoint(), this->m_max->GetGeoPoint()}; }
};

template <class Point>
class DevRectOf final : public Rectangle<Private::IDevRectInternal, IDevPoint, Point> {
public:
    using DevRectOf::Rectangle::Rectangle;

    RECT GetRect() const override {
        return {this->m_min->GetX(), this->m_min->GetY(), this->m_max->GetX(), this->m_max->GetY()};
    }
};

using MapRect = MapRectOf<MapPoint>;
using MapRectRO = MapRectOf<MapPointRO>;
using DevRect = DevRectOf<DevPoint>;
using DevRectRO = DevRectOf<DevPointRO>;

/// The shortcut to one of the program's own objects; empty for a foreign one.
template <class Internal, class Interface>
ComPtr<Internal> OwnObject(const ComPtr<Interface>& object) {
    if (!object)
        throw Tesvil::exception("null pointer");
    return object.template As<Internal>();
}

template <class Interface>
auto AskCorners(const ComPtr<Interface>& rect) {
    const auto maxY = Ask(rect, &Interface::get_MaxY);
    const auto maxX = Ask(rect, &Interface::get_MaxX);
    const auto minY = Ask(rect, &Interface::get_MinY);
    return std::array{Ask(rect, &Interface::get_MinX), minY, maxX, maxY};
}

} // namespace

ComPtr<IMapPoint> MakeMapPoint(double x, double y) {
    return MakeObject<MapPoint>(x, y);
}

ComPtr<IMapPoint> MakeMapPoint(jqMap::tagGeoPoint point) {
    return MakeMapPoint(point.x, point.y);
}

ComPtr<IMapPoint> MakeMapPointRO(double x, double y) {
    return MakeObject<MapPointRO>(x, y);
}

ComPtr<IMapPoint> MakeMapPointRO(jqMap::tagGeoPoint point) {
    return MakeMapPointRO(point.x, point.y);
}

ComPtr<IMapRect> MakeMapRect(double minX, double minY, double maxX, double maxY) {
    return MakeObject<MapRect>(minX, minY, maxX, maxY);
}

ComPtr<IMapRect> MakeMapRect(const jqMap::GeoRect& rect) {
    return MakeMapRect(rect.x1, rect.y1, rect.x2, rect.y2);
}

ComPtr<IMapRect> MakeMapRectRO(double minX, double minY, double maxX, double maxY) {
    return MakeObject<MapRectRO>(minX, minY, maxX, maxY);
}

ComPtr<IMapRect> MakeMapRectRO(const jqMap::GeoRect& rect) {
    return MakeMapRectRO(rect.x1, rect.y1, rect.x2, rect.y2);
}

ComPtr<IDevPoint> MakeDevPoint(LONG x, LONG y) {
    return MakeObject<DevPoint>(x, y);
}

ComPtr<IDevPoint> MakeDevPoint(POINT point) {
    return MakeDevPoint(point.x, point.y);
}

ComPtr<IDevPoint> MakeDevPointRO(LONG x, LONG y) {
    return MakeObject<DevPointRO>(x, y);
}

ComPtr<IDevSize> MakeDevSize(LONG width, LONG height) {
    return MakeDevSize({width, height});
}

ComPtr<IDevSize> MakeDevSize(SIZE size) {
    return MakeObject<DevSize>(size);
}

ComPtr<IDevSize> MakeDevSizeRO(LONG width, LONG height) {
    return MakeDevSizeRO({width, height});
}

ComPtr<IDevSize> MakeDevSizeRO(SIZE size) {
    return MakeObject<DevSizeRO>(size);
}

ComPtr<IDevRect> MakeDevRect(LONG minX, LONG minY, LONG maxX, LONG maxY) {
    return MakeObject<DevRect>(minX, minY, maxX, maxY);
}

ComPtr<IDevRect> MakeDevRect(const RECT& rect) {
    return MakeDevRect(rect.left, rect.top, rect.right, rect.bottom);
}

ComPtr<IDevRect> MakeDevRectRO(LONG minX, LONG minY, LONG maxX, LONG maxY) {
    return MakeObject<DevRectRO>(minX, minY, maxX, maxY);
}

ComPtr<IDevRect> MakeDevRectRO(const RECT& rect) {
    return MakeDevRectRO(rect.left, rect.top, rect.right, rect.bottom);
}

jqMap::tagGeoPoint ReadMapPoint(const ComPtr<IMapPoint>& point) {
    if (const auto own = OwnObject<Private::IMapPointInternal>(point))
        return own->GetGeoPoint();

    const double y = Ask(point, &IMapPoint::get_Y);
    return {ToCoordinate(Ask(point, &IMapPoint::get_X)), ToCoordinate(y)};
}

jqMap::GeoRect ReadMapRect(const ComPtr<IMapRect>& rect) {
    if (const auto own = OwnObject<Private::IMapRectInternal>(rect))
        return own->GetGeoRect();

    const auto [minX, minY, maxX, maxY] = AskCorners(rect);
    return {ToCoordinate(minX), ToCoordinate(minY), ToCoordinate(maxX), ToCoordinate(maxY)};
}

POINT ReadDevPoint(const ComPtr<IDevPoint>& point) {
    if (const auto own = OwnObject<Private::IDevPointInternal>(point))
        return own->GetPoint();

    const LONG y = Ask(point, &IDevPoint::get_Y);
    return {Ask(point, &IDevPoint::get_X), y};
}

SIZE ReadDevSize(const ComPtr<IDevSize>& size) {
    if (const auto own = OwnObject<Private::IDevSizeInternal>(size))
        return own->GetSize();

    const LONG height = Ask(size, &IDevSize::get_Height);
    return {Ask(size, &IDevSize::get_Width), height};
}

RECT ReadDevRect(const ComPtr<IDevRect>& rect) {
    if (const auto own = OwnObject<Private::IDevRectInternal>(rect))
        return own->GetRect();

    const auto [minX, minY, maxX, maxY] = AskCorners(rect);
    return {minX, minY, maxX, maxY};
}

} // namespace VeskUtil
