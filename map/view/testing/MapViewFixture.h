#pragma once

#include "map/engine/project/JQMapProjectImpl.h"
#include "map/view/ILrdNotification.h"
#include "map/view/ViewGeometry.h"
#include "map/view/ViewWindow.h"
#include "map/view/testing/TestMap.h"
#include "map/view/tools/IJQTool.h"
#include "platform/windows/TestDrive.h"

#include <gmock/gmock.h>

namespace jqMap {

/// Notes what a view tells.
struct RecordingSink : ILrdNotification {
    void OnToolActivated(int tool) override { events.push_back("tool " + std::to_string(tool)); }
    void OnToolDeactivated() override { events.push_back("tool off"); }
    void OnMeasurementChanged(double total, double segment, double) override { lengths = {total, segment}; }
    void OnExtentChanged(const GeoRect&) override { events.push_back("extent"); }
    void OnIdentifiedChanged() override { events.push_back("identified"); }
    void OnSelectionChanged() override { events.push_back("selection"); }
    void OnGraphicAdded(IJQGraphic& graphic) override;
    void OnGraphicRemoved(IJQGraphic& graphic) override;
    bool OnInfoRequest(tagGeoPoint point, int layerId, std::uint32_t objectId) override;
    void OnCalloutLink(IJQGraphic&, const std::wstring& url) override { links.push_back(url); }

    /// The events since the last call; graphics appear as "added NAME" and "removed NAME".
    std::vector<std::string> Take() { return std::exchange(events, {}); }

    std::vector<std::string> events;
    std::pair<double, double> lengths;
    std::vector<std::wstring> links;
    std::optional<tagGeoPoint> infoPoint;
    bool showsInfo = false; ///< the answer to OnInfoRequest
};

/// A map view in a window of 800 by 600 at the screen's corner, on a thread of its own so that drags can run.
/// Between two calls that thread is idle, and the test may read the view; what changes the view goes through Run.
class MapViewFixture : public testing::Test {
protected:
    static constexpr SIZE kWindow{800, 600};
    static constexpr POINT kMiddle{400, 300};
    static constexpr DWORD kTick = 50;

    ~MapViewFixture() override;

    /// Shows the map's centre at 1:5000. May be called again.
    void Open(TestMap map = {}, SIZE size = kWindow) { OpenContainer(map.Write(), size); }
    void OpenContainer(std::vector<std::uint8_t> container, SIZE size = kWindow);
    void Close();

    IJQMapView& View() const { return m_window->GetView(); }
    JQMapProjectImpl& Project() const { return *m_project; }
    HWND Window() const { return m_window->Handle(); }

    /// On the window's thread; then settles.
    void Run(const std::function<void()>& work);
    /// Without a flight, history or notification.
    void Show(tagGeoPoint centre, int scale);
    void SelectTool(int number);

    POINT PixelOf(tagGeoPoint point) const { return MapToDevice(*TransformOf(View()), point); }
    tagGeoPoint PointAt(POINT pixel) const { return DeviceToMap(*TransformOf(View()), pixel); }

    /// A single click, whatever came before.
    void Click(POINT point, MouseButton button = MouseButton::Left);
    /// Presses at `from` and moves in several steps, with timer ticks between them; the button stays down.
    void StartDrag(POINT from, POINT to, MouseButton button = MouseButton::Left);
    void Drag(POINT from, POINT to, MouseButton button = MouseButton::Left);

    ScreenPicture Picture() const { return CaptureWindow(Window()); }
    /// Whether painting the whole window anew changes nothing: no overlay has left anything behind.
    bool HasNoLeftovers();
    /// Whether the cursor that shows is the view's of that resource.
    bool ShowsCursor(WORD resource) const;

    TestDrive m_drive;
    RecordingSink m_sink;

private:
    WindowThread m_thread;
    std::unique_ptr<JQMapProjectImpl> m_project;
    std::unique_ptr<ViewWindow> m_window;
};

} // namespace jqMap

void PrintTo(const POINT& point, std::ostream* out);
void PrintTo(const RECT& rect, std::ostream* out);
