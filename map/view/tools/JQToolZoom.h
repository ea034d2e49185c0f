#pragma once

#include "map/engine/geometry/GeoRect.h"
#include "map/view/tools/JQToolBase.h"

namespace jqMap {

/// Zooms once, by a click or by a frame, and gives way to the default tool. kToolZoomIn makes the frame fill the
/// window; with any other number the window shrinks into the frame.
class JQToolZoom : public JQToolBase {
public:
    JQToolZoom(IJQMapView& view, int number);

    std::wstring GetName() const override { return ZoomsIn() ? L"ZOOMIN" : L"ZOOMOUT"; }
    /// Escape gives the tool up.
    bool OnKeyDown(UINT key, UINT repeats, UINT flags) override;
    bool OnLButtonDown(POINT point, UINT keys) override;
    bool OnMButtonDown(POINT, UINT) override { return false; }
    void Draw(IJQDevice& device) override;
    bool DrawsWhenInactive() const override { return true; }

private:
    bool ZoomsIn() const { return GetId() == kToolZoomIn; }
    bool Track(POINT press);
    GeoRect GetTarget(POINT press) const;

    bool m_tracking = false;
    RECT m_frame{};
};

} // namespace jqMap
