#pragma once

#include "platform/windows/queue/DisplayEvents.h"

#include <gtk/gtk.h>

namespace Platform {

/// Makes a mouse of a finger on the screen: a tap is a click, a long press one of the right button, and a finger that
/// moves swipes. For the display thread.
class Finger {
public:
    Finger() = default;
    ~Finger() { StopWaiting(); }
    Finger(const Finger&) = delete;
    Finger& operator=(const Finger&) = delete;

    /// The type is that of the mouse's event which the server has made of the finger's; `event` says where that is, and
    /// which keys are held. False when it is none of a mouse.
    bool Report(GdkEventType type, InputEvent event);

private:
    enum class Gesture { None, Press, Swipe };

    void Press(const InputEvent& event);
    void Tap();
    void Click(const ButtonCodes& button) const;
    void StopWaiting() { g_clear_handle_id(&m_longPress, g_source_remove); }

    Gesture m_gesture = Gesture::None;
    InputEvent m_start;
    POINT m_last{};
    guint m_longPress = 0;
    POINT m_lastTap{};
    DWORD m_lastTapTime = 0;
};

} // namespace Platform
