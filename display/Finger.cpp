#include "display/Finger.h"

#include "platform/sync/Clock.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"

namespace Platform {
namespace {

int Setting(const char* name) {
    int value = 0;
    g_object_get(gtk_settings_get_default(), name, &value, nullptr);
    return value;
}

int Distance(POINT a, POINT b) {
    return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
}

} // namespace

bool Finger::Report(GdkEventType type, InputEvent event) {
    const bool ends = type == GDK_BUTTON_RELEASE;
    if (type != GDK_BUTTON_PRESS && type != GDK_MOTION_NOTIFY && !ends)
        return false;

    event.held = WithHeld(event.held, MK_LBUTTON, false);
    const POINT point = *event.point;
    if (type == GDK_BUTTON_PRESS) {
        Press(event);
    } else if (m_gesture == Gesture::Press && Distance(point, *m_start.point) > Setting("gtk-dnd-drag-threshold")) {
        StopWaiting();
        m_gesture = Gesture::Swipe;
    }
    if (m_gesture == Gesture::Swipe) {
        event.held = WithHeld(event.held, MK_LBUTTON, !ends);
        event.code = point.y - std::exchange(m_last, point).y;
        event.fingerStart = m_start.point;
        ReportInput(std::move(event));
    } else if (m_gesture == Gesture::Press && ends) {
        StopWaiting();
        Tap();
    }
    if (ends)
        m_gesture = Gesture::None;
    return true;
}

void Finger::Press(const InputEvent& event) {
    m_gesture = Gesture::Press;
    m_start = event;
    m_last = *event.point;
    const auto onLongPress = +[](void* self) -> gboolean {
        Finger& finger = *static_cast<Finger*>(self);
        finger.m_longPress = 0;
        finger.m_gesture = Gesture::None;
        finger.Click(kRightButton);
        return G_SOURCE_REMOVE;
    };
    StopWaiting();
    // A lower priority than that of events: after a delay, a finger that has left meanwhile has tapped.
    m_longPress =
        g_timeout_add_full(G_PRIORITY_DEFAULT_IDLE, Setting("gtk-long-press-time"), onLongPress, this, nullptr);
}

/// A finger seldom hits the same place twice.
void Finger::Tap() {
    constexpr int kReach = 20;
    const DWORD time = GetTickCount();
    if (time - m_lastTapTime < GetDoubleClickTime() && Distance(*m_start.point, m_lastTap) < kReach)
        m_start.point = m_lastTap;
    m_lastTap = *m_start.point;
    m_lastTapTime = time;
    Click(kLeftButton);
}

void Finger::Click(const ButtonCodes& button) const {
    InputEvent event = m_start;
    for (const UINT message : {UINT{WM_MOUSEMOVE}, button.down, button.up}) {
        event.message = message;
        event.held = WithHeld(event.held, button.held, message == button.down);
        ReportInput(event);
    }
}

} // namespace Platform
