#pragma once

#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"
#include "platform/windows/WindowObject.h"

#include <memory>

namespace jqMap {
class JQRaster;
}

/// Shows the small marker of a point of the route in a label that it has subclassed.
class RouteStopImage final : public WindowObject {
public:
    explicit RouteStopImage(ComPtr<VeskCore::IRasterSet> markers) : m_markers(std::move(markers)) {}

    /// The route's first point is 0. The marker bears the same letter as on the map.
    void SetNumber(int number);
    /// Empty while there is no marker.
    SIZE GetMarkerSize() const;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint() const;

    ComPtr<VeskCore::IRasterSet> m_markers;
    std::shared_ptr<jqMap::JQRaster> m_raster;
};
