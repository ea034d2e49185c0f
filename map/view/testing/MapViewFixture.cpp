#include "map/view/testing/MapViewFixture.h"

#include "map/engine/device/JQResourceManager.h"
#include "map/engine/project/JQObjectFactory.h"
#include "map/view/callouts/JQCallout.h"
#include "map/view/testing/PlainCalloutHelper.h"

namespace jqMap {

void RecordingSink::OnGraphicAdded(IJQGraphic& graphic) {
    events.push_back("added " + graphic.GetName());
    if (auto* callout = dynamic_cast<JQCallout*>(&graphic); callout && callout->GetName().starts_with("i_"))
        DressAndPlace(*callout);
}

void RecordingSink::OnGraphicRemoved(IJQGraphic& graphic) {
    events.push_back("removed " + graphic.GetName());
}

bool RecordingSink::OnInfoRequest(tagGeoPoint point, int, std::uint32_t) {
    infoPoint = point;
    return showsInfo;
}

MapViewFixture::~MapViewFixture() {
    Close();
}

void MapViewFixture::OpenContainer(std::vector<std::uint8_t> container, SIZE size) {
    Close();
    Run([&] {
        m_window = std::make_unique<ViewWindow>();
        m_window->Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, size.cx, size.cy}});
        SetForegroundWindow(Window());
        SetFocus(Window());

        JQObjectFactory factory(m_window->GetLogoLayerHost());
        m_project = CreateMapProject();
        m_project->GetDatabase().OpenFromMemory(std::move(container));
        m_project->Load(factory);
        View().SetProject(m_project.get());
        View().SetExtentRect(View().GetRectForScale(TestMap::kCentre, m_project->GetStartScale()));
        View().SetNotificationSink(&m_sink);
    });
}

void MapViewFixture::Close() {
    // The window first, which ends a drag that still runs on the view.
    if (m_window)
        Run([&] { m_window->Destroy(); });
    Run([&] {
        m_project.reset();
        m_window.reset();
    });
}

void MapViewFixture::Run(const std::function<void()>& work) {
    m_thread.Run(work);
    m_drive.Settle();
}

void MapViewFixture::Show(tagGeoPoint centre, int scale) {
    Run([&] { View().FlashObject(centre, scale, {.notify = false, .remember = false, .animate = false}); });
}

void MapViewFixture::SelectTool(int number) {
    Run([&] { View().SetCurrentTool(number); });
}

void MapViewFixture::Click(POINT point, MouseButton button) {
    m_drive.Advance(GetDoubleClickTime() + 1);
    m_drive.Click(point, button);
}

void MapViewFixture::StartDrag(POINT from, POINT to, MouseButton button) {
    constexpr int kSteps = 4;
    m_drive.Advance(GetDoubleClickTime() + 1);
    m_drive.MoveMouse(from);
    m_drive.PressButton(button);
    for (int step = 1; step <= kSteps; ++step) {
        m_drive.Advance(kTick);
        m_drive.MoveMouse({from.x + (to.x - from.x) * step / kSteps, from.y + (to.y - from.y) * step / kSteps});
    }
}

void MapViewFixture::Drag(POINT from, POINT to, MouseButton button) {
    StartDrag(from, to, button);
    m_drive.ReleaseButton(button);
}

bool MapViewFixture::HasNoLeftovers() {
    const ScreenPicture shown = Picture();
    Run([&] { View().Invalidate(); });
    return Picture() == shown;
}

bool MapViewFixture::ShowsCursor(WORD resource) const {
    const auto cursor = View().GetResourceManager().GetCursor(resource);
    return cursor && cursor->GetHandle() == m_drive.ShownCursor();
}

} // namespace jqMap

void PrintTo(const POINT& point, std::ostream* out) {
    *out << "(" << point.x << ", " << point.y << ")";
}

void PrintTo(const RECT& rect, std::ostream* out) {
    *out << "(" << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << ")";
}
