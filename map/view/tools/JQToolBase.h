#pragma once

#include "map/view/tools/IJQTool.h"

#include <memory>

namespace jqMap {

class IJQCursor;
class IJQMapView;

/// A tool that handles nothing and shows its cursor. The middle button presses like the left one.
class JQToolBase : public IJQTool {
public:
    /// The view outlives the tool. Without a cursor resource the tool shows the arrow.
    JQToolBase(IJQMapView& view, int number, WORD cursor = 0);
    JQToolBase(const JQToolBase&) = delete;
    JQToolBase& operator=(const JQToolBase&) = delete;

    int GetId() const override { return m_number; }
    void SetId(int number) { m_number = number; }
    IJQMapView& GetView() const { return m_view; }
    virtual void SetCursorResource(WORD resource);

    bool OnActivate(bool) override { return true; }
    bool Reset() override { return true; }
    bool OnKeyDown(UINT, UINT, UINT) override { return false; }
    bool OnKeyUp(UINT, UINT, UINT) override { return false; }
    bool OnRButtonDown(POINT, UINT) override { return false; }
    bool OnLButtonDown(POINT, UINT) override { return false; }
    bool OnLButtonDblClk(POINT, UINT) override { return false; }
    bool OnLButtonUp(POINT, UINT) override { return false; }
    bool OnMButtonDown(POINT point, UINT keys) override { return OnLButtonDown(point, keys); }
    bool OnMButtonUp(POINT, UINT) override { return false; }
    bool OnMouseMove(POINT, UINT) override { return false; }
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;

    void Draw(IJQDevice&) override {}
    bool DrawsWhenInactive() const override { return false; }
    bool DrawsOnOutputDevice() const override { return false; }
    void DrawOnOutputDevice(IJQDevice&) override {}

    /// For the tools that measure: both tell the view's sink, if there is one. Lengths are map units.
    void NotifyActivation(bool active) const;
    void NotifyMeasurement(double total, double segment) const;

private:
    IJQMapView& m_view;
    int m_number;
    std::shared_ptr<IJQCursor> m_cursor;
};

} // namespace jqMap
