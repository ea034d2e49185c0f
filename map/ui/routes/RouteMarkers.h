#pragma once

#include "map/ui/routes/IRoutePath.h"
#include "platform/Types.h"

#include <string>

class RouteSearchState;

namespace jqMap {
class IJQDevice;
class JQRaster;
} // namespace jqMap

/// A picture that stands at a point of the map.
struct RouteMarker {
    /// Where it lies on the device when it points at that pixel; empty without a picture.
    RECT GetRect(jqMap::IJQDevice& device, POINT place) const;
    void Draw(jqMap::IJQDevice& device, POINT place) const;

    std::shared_ptr<jqMap::JQRaster> raster;
    POINT hotSpot{};
};

/// A point of a path that is set, with the letters of its marker.
struct LetteredPoint {
    int index;
    jqMap::tagGeoPoint place;
    bool selected;
    std::wstring letters;
};

struct ViaPoint {
    VeskRouting::PriorityPosition position;
    jqMap::tagGeoPoint place;
};

/// Only a start is "A"; without one the letters begin at "B".
std::vector<LetteredPoint> GetLetteredPoints(const IRoutePath& path);
std::vector<ViaPoint> GetViaPoints(const IRoutePath& path);

RouteMarker GetStopMarker(RouteSearchState& search, const std::wstring& letters, bool selected);
RouteMarker LoadPriorityMarker();
