#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "map/view/IJQGraphic.h"
#include "map/view/tools/JQToolShiftBase.h"
#include "map/view/tools/MeasureLabelPainter.h"

#include <vector>

namespace jqMap {

class JQToolMeaser;

/// The measured line with its labels. It stays on the map while other tools are in use.
class ToolMeaserGraphic : public IJQGraphic {
public:
    explicit ToolMeaserGraphic(JQToolMeaser& tool);

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(IJQDevice& device) override;
    void DrawOnOutputDevice(IJQDevice& device) override;
    std::string GetName() const override { return "tool_rules"; }
    int GetZOrder() const override { return 100; }
    bool IsOwnedElsewhere() const override { return true; }

    const std::vector<tagGeoPoint>& GetVertices() const { return m_vertices; }
    /// Of the finished segments, in map units; `segment` becomes the way on to the pointer.
    double TotalLength(double& segment) const;
    /// Otherwise only the last vertex has a label.
    void SetShowAllLabels(bool all);
    bool GetShowAllLabels() const { return m_showAllLabels; }
    MeasureLabelPainter& GetPainter() { return m_painter; }

private:
    friend class JQToolMeaser;

    struct Label {
        POINT vertex;
        double length;
        bool last;
    };

    void TrackPointer(POINT point);
    bool IsOnDeleteMark(POINT point) const;
    std::vector<POINT> GetDevicePoints(IJQDevice& device) const;
    std::vector<Label> GetLabels(const std::vector<POINT>& points) const;

    JQToolMeaser& m_tool;
    MeasureLabelPainter m_painter;
    std::vector<tagGeoPoint> m_vertices;
    tagGeoPoint m_pointer{};
    bool m_showAllLabels = true;
};

/// Each click adds a vertex to the measured line; Escape takes the last one back, a double click all of them.
class JQToolMeaser : public JQToolShiftBase {
public:
    explicit JQToolMeaser(IJQMapView& view);
    ~JQToolMeaser() override;

    std::wstring GetName() const override { return L"MEASURE"; }
    bool OnActivate(bool active) override;
    bool Reset() override;
    bool OnKeyDown(UINT key, UINT repeats, UINT flags) override;
    bool OnLButtonDblClk(POINT, UINT) override { return Reset(); }
    bool OnMouseMove(POINT point, UINT keys) override;
    bool OnSetCursor(UINT hitTest, UINT mouseMessage) override;
    bool DrawsWhenInactive() const override { return true; }

    bool IsActive() const { return m_active; }
    void RemoveLastVertex();
    ToolMeaserGraphic& GetGraphic() { return m_graphic; }

private:
    void OnClick(POINT point) override;
    void OnVerticesChanged();
    void NotifyLengths() const;

    ToolMeaserGraphic m_graphic{*this};
    bool m_active = false;
};

} // namespace jqMap
