#pragma once

#include "api/idl/Geometry.h"
#include "map/engine/geometry/GeoRect.h"
#include "platform/objects/ComPtr.h"

// Points, sizes and rectangles as objects of the API. The setters of a read-only (RO) one answer E_NOTIMPL. A rectangle
// is its two corner objects, which nothing puts in order.

namespace VeskUtil {

namespace Private {

struct IMapPointInternal : VeskCore::IMapPoint {
    static constexpr IID kIid{0xCBD29132, 0x220B, 0x4F5C, {0x8F, 0xEA, 0x22, 0x78, 0x21, 0x94, 0x38, 0x8A}};
    using Base = IMapPoint;

    virtual jqMap::tagGeoPoint GetGeoPoint() const = 0;
    virtual double GetX() const = 0;
    virtual double GetY() const = 0;
};

struct IMapRectInternal : VeskCore::IMapRect {
    static constexpr IID kIid{0x0ECCB96B, 0xBF58, 0x4C27, {0xA3, 0x15, 0x39, 0xD4, 0x07, 0x1D, 0xD9, 0x83}};
    using Base = IMapRect;

    virtual jqMap::GeoRect GetGeoRect() const = 0;
};

struct IDevPointInternal : VeskCore::IDevPoint {
    static constexpr IID kIid{0x15D3546C, 0x0C94, 0x49D2, {0xB8, 0x26, 0x07, 0x1C, 0x71, 0xBC, 0x50, 0xA6}};
    using Base = IDevPoint;

    virtual LONG GetX() const = 0;
    virtual LONG GetY() const = 0;
    virtual POINT GetPoint() const = 0;
};

struct IDevSizeInternal : VeskCore::IDevSize {
    static constexpr IID kIid{0xD797E028, 0x24B1, 0x4280, {0x92, 0x51, 0xCE, 0xE4, 0xEE, 0x42, 0x43, 0x37}};
    using Base = IDevSize;

    virtual LONG GetWidth() const = 0;
    virtual LONG GetHeight() const = 0;
    virtual SIZE GetSize() const = 0;
};

struct IDevRectInternal : VeskCore::IDevRect {
    static constexpr IID kIid{0xD0FCEE04, 0x1972, 0x4FAE, {0x95, 0x96, 0x27, 0x1F, 0xD6, 0x4F, 0x8C, 0x6B}};
    using Base = IDevRect;

    virtual RECT GetRect() const = 0;
};

} // namespace Private

ComPtr<VeskCore::IMapPoint> MakeMapPoint(double x, double y);
ComPtr<VeskCore::IMapPoint> MakeMapPoint(jqMap::tagGeoPoint point);
ComPtr<VeskCore::IMapPoint> MakeMapPointRO(double x, double y);
ComPtr<VeskCore::IMapPoint> MakeMapPointRO(jqMap::tagGeoPoint point);

ComPtr<VeskCore::IMapRect> MakeMapRect(double minX, double minY, double maxX, double maxY);
ComPtr<VeskCore::IMapRect> MakeMapRect(const jqMap::GeoRect& rect);
ComPtr<VeskCore::IMapRect> MakeMapRectRO(double minX, double minY, double maxX, double maxY);
ComPtr<VeskCore::IMapRect> MakeMapRectRO(const jqMap::GeoRect& rect);

ComPtr<VeskCore::IDevPoint> MakeDevPoint(LONG x, LONG y);
ComPtr<VeskCore::IDevPoint> MakeDevPoint(POINT point);
ComPtr<VeskCore::IDevPoint> MakeDevPointRO(LONG x, LONG y);

ComPtr<VeskCore::IDevSize> MakeDevSize(LONG width, LONG height);
ComPtr<VeskCore::IDevSize> MakeDevSize(SIZE size);
ComPtr<VeskCore::IDevSize> MakeDevSizeRO(LONG width, LONG height);
ComPtr<VeskCore::IDevSize> MakeDevSizeRO(SIZE size);

ComPtr<VeskCore::IDevRect> MakeDevRect(LONG minX, LONG minY, LONG maxX, LONG maxY);
ComPtr<VeskCore::IDevRect> MakeDevRect(const RECT& rect);
ComPtr<VeskCore::IDevRect> MakeDevRectRO(LONG minX, LONG minY, LONG maxX, LONG maxY);
ComPtr<VeskCore::IDevRect> MakeDevRectRO(const RECT& rect);

// The readers take a plug-in's own objects too. They throw "null pointer", or _com_error for a getter that fails.
// Map coordinates become integers as jqMap::ToCoordinate makes them.

jqMap::tagGeoPoint ReadMapPoint(const ComPtr<VeskCore::IMapPoint>& point);
/// With its corners in order.
jqMap::GeoRect ReadMapRect(const ComPtr<VeskCore::IMapRect>& rect);
POINT ReadDevPoint(const ComPtr<VeskCore::IDevPoint>& point);
SIZE ReadDevSize(const ComPtr<VeskCore::IDevSize>& size);
/// With its corners as they are.
RECT ReadDevRect(const ComPtr<VeskCore::IDevRect>& rect);

} // namespace VeskUtil
