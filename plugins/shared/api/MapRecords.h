#pragma once

#include "api/idl/Database.h"
#include "api/idl/Geometry.h"
#include "api/idl/Rasters.h"
#include "api/util/ApiCall.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

/// A point in the map's coordinates, or in geographic ones.
struct TMapPointRec {
    double X = 0;
    double Y = 0;
    bool operator==(const TMapPointRec&) const = default;
};

struct TMapRectRec {
    double MinX = 0;
    double MinY = 0;
    double MaxX = 0;
    double MaxY = 0;
    bool operator==(const TMapRectRec&) const = default;
};

inline TMapPointRec MapPointFromIntf(VeskCore::IMapPoint* point) {
    return {Ask(point, &VeskCore::IMapPoint::get_X), Ask(point, &VeskCore::IMapPoint::get_Y)};
}

inline TMapRectRec MapRectFromIntf(VeskCore::IMapRect* rect) {
    return {Ask(rect, &VeskCore::IMapRect::get_MinX), Ask(rect, &VeskCore::IMapRect::get_MinY),
            Ask(rect, &VeskCore::IMapRect::get_MaxX), Ask(rect, &VeskCore::IMapRect::get_MaxY)};
}

constexpr TMapPointRec MapRectCenter(const TMapRectRec& rect) {
    return {rect.MinX + (rect.MaxX - rect.MinX) * 0.5, rect.MinY + (rect.MaxY - rect.MinY) * 0.5};
}

/// Not when they only share an edge.
constexpr bool MapRectIntersects(const TMapRectRec& a, const TMapRectRec& b) {
    return a.MinX < b.MaxX && a.MinY < b.MaxY && a.MaxX > b.MinX && a.MaxY > b.MinY;
}

/// The smallest rectangle around the points; all zeros when there are none.
constexpr TMapRectRec MapRectOfPoints(std::span<const TMapPointRec> points) {
    if (points.empty())
        return {};
    const auto [minX, maxX] = std::ranges::minmax(points, {}, &TMapPointRec::X);
    const auto [minY, maxY] = std::ranges::minmax(points, {}, &TMapPointRec::Y);
    return {minX.X, minY.Y, maxX.X, maxY.Y};
}

/// When something on the map is drawn.
struct TMapVisibility {
    bool Visible = true;
    bool InWindow = true;
    bool InPrinter = true;
    bool InOverview = false;
    // 0 means no limit. A scale of 0 is within every limit.
    LONG MinScale = 0;
    LONG MaxScale = 0;

    constexpr bool Check(VeskCore::DeviceType device, LONG scale) const {
        const bool isOnDevice = device == VeskCore::DeviceTypeWindow     ? InWindow
                                : device == VeskCore::DeviceTypePrinter  ? InPrinter
                                : device == VeskCore::DeviceTypeOverview ? InOverview
                                                                         : true;
        const bool isInScale = scale == 0 || (scale >= MinScale && (MaxScale == 0 || scale <= MaxScale));
        return Visible && isOnDevice && isInScale;
    }
};

struct BuildingAddress {
    std::wstring street;
    std::wstring number;
};

/// A corner's house has a number on each of its streets.
inline std::vector<BuildingAddress> AddressesOf(const ComPtr<VeskCore::IDataRow>& building) {
    const auto value = [&](const wchar_t* name, std::size_t item) {
        return Ask(building, &VeskCore::IDataRow::get_Value, name + std::to_wstring(item));
    };
    std::vector<BuildingAddress> addresses;
    for (Variant number; (number = value(L"number_", addresses.size() + 1)).vt != VT_EMPTY;)
        addresses.push_back({value(L"street_", addresses.size() + 1).AsText(), number.AsText()});
    return addresses;
}
