#include "plugins/layers/forms/MessageHold.h"

namespace LumoLayer {

void MessageHold::Attach(HWND window, const std::weak_ptr<void>& object) {
    m_listeners.emplace_back(window, object);
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        Attach(child, object);
}

LRESULT MessageHold::Listener::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto held = m_object.lock();
    return WindowObject::OnMessage(message, wParam, lParam);
}

} // namespace LumoLayer
