#pragma once

#include "map/view/tools/JQToolShiftBase.h"
#include "map/view/tools/ToolCircleGraphic.h"
#include "map/view/tools/ToolCircleInfoTitle.h"

namespace jqMap {

/// Draws the circle that limits a search: one click sets the centre, the next fixes the radius. Escape takes one step
/// back, a double click clears the circle. The view's sink hears of every change through OnMeasurementChanged.
class JQToolDrawCircle : public JQToolShiftBase {
public:
    /// Throws tstd::umsgexception, leaving nothing in the view, when the title bar cannot be made.
    explicit JQToolDrawCircle(IJQMapView& view);
    ~JQToolDrawCircle() override;

    std::wstring GetName() const override { return L"RADIUS"; }
    bool OnActivate(bool active) override;
    bool Reset() override;
    bool OnKeyDown(UINT key, UINT repeats, UINT flags) override;
    bool OnLButtonDown(POINT point, UINT keys) override;
    bool OnLButtonUp(POINT point, UINT keys) override;
    bool OnLButtonDblClk(POINT, UINT) override { return Reset(); }
    bool OnMouseMove(POINT point, UINT keys) override;
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;
    bool DrawsWhenInactive() const override { return true; }

    ToolCircleGraphic& GetGraphic() { return m_circle; }

private:
    void OnClick(POINT point) override { m_circle.OnClick(point); }

    ToolCircleGraphic m_circle{*this};
    ToolCircleInfoTitle m_title{GetView(), m_circle};
};

} // namespace jqMap
