#pragma once

#include "map/engine/device/JQResourceManager.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/view/GraphicList.h"
#include "map/view/IJourneyView.h"
#include "map/view/IPanelledView.h"
#include "map/view/JQMapSimpleViewImpl.h"

#include <deque>
#include <vector>

namespace jqMap {

class BalloonPlacedEngine;
class GeoObject;

/// The interactive view. Its sources go by subject: JQMapViewImpl.cpp (life, tools, graphics, painting),
/// JQMapViewMessages.cpp, JQMapViewNavigation.cpp, JQMapViewSelection.cpp and JQMapViewCallouts.cpp.
class JQMapViewImpl : public JQMapSimpleViewImpl, public ILogoLayerHost, public IJourneyView, public IPanelledView {
public:
    JQMapViewImpl();
    /// Touches neither the project nor the sink.
    ~JQMapViewImpl() override;

    void Create(HINSTANCE module, std::wstring name, bool standardTools, int defaultTool) override;
    void Destroy() override;
    void SetProject(IJQMapProject* project) override;
    std::unique_ptr<IJQObject> CreateLogoLayer(IJQMapProject& project) override;
    IJQResourceManager& GetResourceManager() override { return m_resources; }
    void SetNotificationSink(ILrdNotification* sink) override { m_sink = sink; }
    ILrdNotification* GetNotificationSink() const override { return m_sink; }

    bool WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    bool GetToolTip(POINT point, ToolTipInfo& tip) override;

    void Paint(HDC dc) override;
    void PaintTo(HDC dc, int x, int y, int sourceX, int sourceY, int width, int height) override;
    void Scroll(HDC dc, int dx, int dy) override;
    bool DrawOnDevice(IJQDevice& device) override;

    void SetExtent(const std::optional<GeoRect>& rect, ExtentChange how = {}) override;
    void ShiftBy(int dx, int dy, bool notify) override;
    void ZoomToSelection(ZoomTarget target, int scale, int threshold, int marginPercent, bool moveCursor) override;
    void BeginJourney() override;
    void EndJourney() override;
    void NavigateHistory(bool back) override;
    bool CanNavigateHistory(bool back) const override { return !(back ? m_backHistory : m_forwardHistory).empty(); }
    void RememberExtent(const GeoRect& extent) override;
    /// Shows one picture of a flight, no sooner than `milliseconds` from now, without the layers that take longer; a
    /// press of a key or button cuts it short. Answers for how many milliseconds longer the last layer took.
    DWORD DrawFlightFrame(const GeoRect& rect, DWORD milliseconds);

    void SelectDefaultTool() override;
    int SetCurrentTool(int number) override;
    int GetCurrentToolId() const override { return m_currentTool; }
    IJQTool* GetTool(int number) const override;
    IJQTool* GetToolByName(std::wstring_view name) const override;
    int AddTool(std::unique_ptr<IJQTool> tool) override;
    std::unique_ptr<IJQTool> RemoveTool(IJQTool* tool) override;

    PointedThing FindThingAt(tagGeoPoint point) override;
    void IdentifyAt(tagGeoPoint point, SelectMode kind) override;
    void SelectObject(int layerId, std::uint32_t objectId, SelectMode mode, SelectionChange how = {}) override;
    void ClearIdentified(SelectionChange how = {}) override;
    void ClearSelection(SelectionChange how = {}) override;
    bool GetIdentified(int* layerId, std::uint32_t* objectId) const override;
    unsigned SetSelectionFlags(unsigned set, unsigned clear) override;
    void ShowInfo(int x, int y) override;

    void AddGraphic(IJQGraphic* graphic) override;
    void RemoveGraphic(IJQGraphic* graphic) override;
    void RemoveAllGraphics() override;
    bool BringGraphicToFront(IJQGraphic* graphic, bool redraw) override { return MoveGraphic(graphic, true, redraw); }
    bool SendGraphicToBack(IJQGraphic* graphic, bool redraw) override { return MoveGraphic(graphic, false, redraw); }
    int GetGraphicCount() const override { return static_cast<int>(m_graphics.GetPlaces().size()); }
    IJQGraphic* GetGraphic(int index) const override;
    IJQGraphic* FindGraphic(std::string_view name) const override;
    void CloseCallouts() override;
    void CloseCalloutsByName(const char* name, bool exact, bool all) override;
    IBalloonPlacedEngine& GetBalloonEngine() override;

    void AddGUIElement(std::shared_ptr<IGUIElement> element) override;
    void SetPanels(std::vector<RECT> places) override { m_panels = std::move(places); }
    bool IsClear(const RECT& place) const override;
    void SetCaptureElement(IActiveElement* element) override;
    void ReleaseCaptureElement() override;
    void SetControlsRect(const RECT& rect) override { m_controlsRect = rect; }
    RECT GetControlsRect() const override { return m_controlsRect; }
    bool GetOptionFlag() const override { return m_optionFlag; }
    void SetOptionFlag(bool on) override { m_optionFlag = on; }

private:
    /// What the view does between BeginJourney and EndJourney.
    struct Journey {
        GeoRect departure; ///< what the screen shows
        std::optional<GeoRect> target;
        bool flies = false;
    };

    struct Wheel {
        int delta = 0; ///< not yet zoomed; positive is outwards
        POINT point{};
    };

    /// What the wheel turns about, until the pointer moves or something else moves the map.
    struct Pivot {
        POINT pixel;
        tagGeoPoint place;
        GeoRect shown; ///< since the last notch
    };

    void CreateTools();
    void ReleaseToolsAndGraphics();
    int ResolveToolNumber() const;
    bool MoveGraphic(IJQGraphic* graphic, bool toFront, bool redraw);
    void UpdateGraphicPositions() override;
    void DrawOverlays(IJQDevice& device);
    void DrawGUIElements(HDC dc);
    void PaintWithoutProject(HDC dc, const RECT& area);
    void PaintMeanwhile(HDC dc, const RECT& area);

    bool OfferToCaptureElement(UINT message, WPARAM wParam, LPARAM lParam);
    bool OfferToElements(UINT message, WPARAM wParam, LPARAM lParam);
    bool OfferToTool(UINT message, WPARAM wParam, LPARAM lParam);
    bool OnKey(bool down, UINT key, LPARAM lParam);
    bool OnMouseMove(POINT point, UINT keys);
    bool OnButtonDown(IJQTool& tool, bool left, POINT point, UINT keys);
    bool OnRButtonDown(IJQTool& tool, POINT point, UINT keys);
    bool DragWithRightButton(POINT from, POINT to, UINT keys);
    void ShowToolCursor(int number);
    /// Whether the user has taken up a tool that does more than identify and drag.
    bool IsToolArmed() const;
    bool LeavesToTool(IJQGraphic& graphic, UINT message) const;
    /// Lets an edge tool take over at the window's border and give back inside; answers whether the tool changed.
    bool CheckEdges(POINT point);

    void GoTo(const GeoRect& target, bool flies);
    /// Whether it came near the target; a press of a key or button, a waiting call or another goal ends it before.
    bool FlyTo(const GeoRect& target);
    void NotifyExtentChanged();
    GeoRect GetSelectionBounds(ZoomTarget target) const;
    void MoveCursorTo(tagGeoPoint point);
    bool OnMouseWheel(int delta, POINT screenPoint);
    void OnWheelStep();
    bool ZoomWheelStep(bool out, bool more);
    /// In which the wheel moves the view.
    GeoRect GetRoomForWheel() const;
    bool OnNavigationKey(UINT key);
    void ZoomAboutCentre(int scale);

    const GeoObject* GetIdentifiedObject() const;
    tagGeoPoint GetInfoPoint(const GeoObject& object, POINT screenPoint) const;
    std::wstring GetInfoText(int layerId, std::uint32_t objectId);
    void ShowInfoCallout(tagGeoPoint point, int layerId, std::uint32_t objectId, const std::wstring& text);

    ILrdNotification* m_sink = nullptr;
    JQResourceManager m_resources;

    std::vector<std::unique_ptr<IJQTool>> m_tools;
    int m_currentTool = 0;
    int m_defaultTool = 0;
    int m_edgeTool = 0;    ///< stands in for the current tool while not 0
    int m_pressedTool = 0; ///< holds the mouse since a press, and gets the release whatever keys are down by then
    std::optional<POINT> m_rightPressed; ///< until the button is released or starts a drag

    GraphicList m_graphics;
    std::shared_ptr<BalloonPlacedEngine> m_balloons; ///< the logo layers watch it: their project may outlive the view
    std::vector<std::shared_ptr<IGUIElement>> m_guiElements;
    IActiveElement* m_captureElement = nullptr;
    std::vector<RECT> m_panels;
    RECT m_controlsRect{};
    bool m_optionFlag = true;

    std::deque<GeoRect> m_backHistory; ///< both newest first
    std::deque<GeoRect> m_forwardHistory;
    std::optional<Journey> m_journey;
    unsigned m_lastGoal = 0; ///< grows each time that the view is sent somewhere
    DWORD m_lastShown = 0;   ///< when the map was last drawn at a goal
    Wheel m_wheel;
    std::optional<Pivot> m_pivot;
    unsigned m_selectionFlags = 0;
};

/// The view posts it to its window for each further notch of a fast turn of the wheel.
constexpr UINT kWheelStepMessage = 1067;

} // namespace jqMap
