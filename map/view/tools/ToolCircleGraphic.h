#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "map/view/IJQGraphic.h"

namespace jqMap {

class JQToolBase;

/// The search circle with its handles. It stays on the map, and its handles work, while other tools are in use.
class ToolCircleGraphic : public IJQGraphic {
public:
    explicit ToolCircleGraphic(JQToolBase& tool) : m_tool(tool) {}

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool GetToolTip(POINT point, ToolTipInfo& tip) override;
    void Draw(IJQDevice& device) override;
    void DrawOnOutputDevice(IJQDevice& device) override { Draw(device); }
    std::string GetName() const override { return "tool_radius"; }
    int GetZOrder() const override { return 101; }
    bool IsOwnedElsewhere() const override { return true; }

    tagGeoPoint GetCentre() const { return m_centre; }
    /// In map units; 0 without a circle.
    double GetRadius() const { return m_radius; }
    /// Between the two clicks, while the radius follows the pointer.
    bool IsGrowing() const { return m_growing; }
    /// Whether there is a finished circle.
    bool IsEditable() const;
    void Clear();

private:
    friend class JQToolDrawCircle;

    enum class Handle { None, Centre, Left, Right, Bottom, Top };

    struct Hit {
        Handle handle = Handle::None;
        RECT square{};
    };

    Hit HitTest(POINT point) const;
    bool StartHandleDrag(POINT point);
    bool EndHandleDrag();
    void OnClick(POINT point);
    bool OnMouseMove(POINT point, UINT keys);
    bool OnSetCursor() const;
    void OnEscape();
    bool IsInDeadZone(POINT point) const;
    RECT GetArea() const;
    void NotifyRadius() const;

    JQToolBase& m_tool;
    tagGeoPoint m_centre{};
    double m_radius = 0;
    bool m_growing = false;
    Handle m_dragged = Handle::None; ///< the window holds the capture meanwhile
};

} // namespace jqMap
