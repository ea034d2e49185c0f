#pragma once

#include "map/ui/routes/RouteMarkers.h"
#include "map/view/IJQGraphic.h"

class City;

namespace jqMap {
class IJQCursor;
class IJQMapView;
} // namespace jqMap

/// Draws a path over the map, and lets the user drag its points, its via points and, to make a new via point, its
/// line. A pointer that rests during a drag previews the edit; the release commits it. Escape takes it
/// back, and so does a release outside the map or on a panel. A mere click tells what lies there, as without a route.
class RouteGraphic final : public jqMap::IJQGraphic {
public:
    static constexpr UINT_PTR kPreviewTimer = 1002;

    /// All must outlive the graphic.
    RouteGraphic(jqMap::IJQMapView& view, City& city, RouteSearchState& search);

    /// Null draws nothing. None of these setters repaints.
    void SetPath(std::shared_ptr<IRoutePath> path);
    const std::shared_ptr<IRoutePath>& GetPath() const { return m_path; }
    void SetRouteColor(COLORREF colour) { m_routeColour = colour; }
    void SetHighlightColor(COLORREF colour) { m_highlightColour = colour; }

    /// Of the path with its points; empty without a line.
    jqMap::GeoRect GetExtent() const;

    /// The index of the nearest point of the path if its marker covers the place; else -1.
    int HitTestStopMarker(jqMap::tagGeoPoint point) const;
    /// The same for via points. The position is that of the nearest one even when the answer is false.
    bool HitTestPriorityMarker(jqMap::tagGeoPoint point, VeskRouting::PriorityPosition& position) const;

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool GetToolTip(POINT point, jqMap::ToolTipInfo& tip) override;
    /// The stops along its lines, which it draws at scales too that hide their layer.
    std::optional<jqMap::PointedThing> FindThingAt(POINT point, jqMap::tagGeoPoint place) override;
    bool LeavesMouseToTools() const override { return true; }
    /// Without the markers.
    void Draw(jqMap::IJQDevice& device) override;
    void DrawOnOutputDevice(jqMap::IJQDevice& device) override;
    std::vector<RECT> GetReservedPlaces(jqMap::IJQDevice& device) const override;
    void SetName(const std::string& name) override { m_name = name; }
    std::string GetName() const override { return m_name; }
    /// Below the graphics of plug-ins and below callouts.
    int GetZOrder() const override { return -10; }
    bool IsOwnedElsewhere() const override { return true; }

    /// Draws the markers, above the tails of balloons. The view needs it beside this graphic.
    jqMap::IJQGraphic& GetMarkers() { return m_markers; }

private:
    class Markers final : public jqMap::IJQGraphic {
    public:
        explicit Markers(RouteGraphic& route) : m_route(route) {}

        /// They lie over logos, which the line doesn't.
        bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
        bool LeavesMouseToTools() const override { return true; }
        void Draw(jqMap::IJQDevice& device) override { m_route.DrawMarkersInWindow(device); }
        std::string GetName() const override { return "route_markers"; }
        int GetZOrder() const override { return 1; }
        bool IsOwnedElsewhere() const override { return true; }

    private:
        RouteGraphic& m_route;
    };

    /// What the pointer is over, or drags.
    struct Target {
        enum class Kind { None, RoutePoint, Priority, Line };

        Kind kind = Kind::None;
        RouteMarker marker{};
        jqMap::tagGeoPoint place{};
        int pointIndex = -1;
        VeskRouting::PriorityPosition position{};
    };

    struct Drag {
        POINT pressed;
        /// The second press of a double click, which is no click of its own.
        bool isSecondPress;
        /// From the place of a route point to the pointer.
        POINT grabOffset;
        /// Where the target was.
        jqMap::tagGeoPoint origin;
        POINT dropPosition;
        jqMap::tagGeoPoint dropPlace;
        bool hasMoved = false;
        bool hasPreview = false;
    };

    // RouteGraphicDrawing.cpp
    void DrawMarkersInWindow(jqMap::IJQDevice& device) const;
    void DrawMarkers(jqMap::IJQDevice& device, const Target& leftOut) const;
    void DrawLines(jqMap::IJQDevice& device) const;
    void DrawStopObjects(jqMap::IJQDevice& device, bool highlighted) const;

    /// Both need the view's project.
    POINT ToScreen(jqMap::tagGeoPoint place) const;
    jqMap::tagGeoPoint ToMap(POINT point) const;
    RECT GetScreenRect(const Target& target) const;
    bool IsWithin(POINT point, const Target& target, int marginInTenthsOfMm = 0) const;

    Target FindNearestPoint(jqMap::tagGeoPoint point) const;
    Target FindNearestPriority(jqMap::tagGeoPoint point) const;
    Target FindMarkerAt(POINT point) const;
    Target HitTest(POINT point) const;

    bool OnButtonDown(POINT point, bool isSecondPress);
    void OnButtonUp(POINT point);
    bool OnMouseMove(POINT point, WPARAM keys);
    void FollowPointer(POINT point);
    /// Draws the markers anew that change with it.
    void SetTarget(const Target& target);
    void Drop(const Drag& drag, bool commit);
    void GiveUp(const Drag& drag);
    bool ShowCursor() const;
    void DescribeParts(LPARAM parts) const;

    jqMap::IJQMapView& m_view;
    City& m_city;
    RouteSearchState& m_search;
    std::string m_name;
    std::shared_ptr<IRoutePath> m_path;
    COLORREF m_routeColour = RGB(0, 0, 255);
    COLORREF m_highlightColour = RGB(255, 0, 0);
    const RouteMarker m_priorityMarker;
    const std::shared_ptr<jqMap::IJQCursor> m_cursor;
    Target m_target;
    std::optional<Drag> m_drag;
    Markers m_markers{*this};
};
