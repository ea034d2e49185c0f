#pragma once

#include "map/view/tools/JQToolBase.h"

namespace jqMap {

/// A tool that tells a click from a drag, and moves the map when it is dragged.
class JQToolShiftBase : public JQToolBase {
public:
    /// `step` is what the map moves by at each timer tick of a drag that is no free pan.
    JQToolShiftBase(IJQMapView& view, int number, WORD cursor = 0, POINT step = {});

    bool OnLButtonDown(POINT point, UINT keys) override;
    bool OnLButtonUp(POINT point, UINT keys) override;
    bool OnMButtonUp(POINT point, UINT keys) override { return OnLButtonUp(point, keys); }
    bool OnMouseMove(POINT point, UINT keys) override;
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;

    /// Moves the map, in a message loop of its own, until the button is released. False when the drag was cancelled or
    /// could not start.
    bool Drag(POINT from, POINT to);

protected:
    /// With the point of the press.
    virtual void OnClick(POINT) {}
    /// Whether the map follows the pointer.
    virtual bool IsFreePan() const { return true; }

    /// From the press until the release or the start of a drag.
    bool IsPressed() const { return m_pressed; }
    bool IsDragging() const { return m_dragging; }

private:
    void EndPress();

    POINT m_step;
    POINT m_pressPoint{};
    bool m_pressed = false;
    bool m_dragging = false;
    std::shared_ptr<IJQCursor> m_dragCursor;
};

} // namespace jqMap
