#pragma once

#include "platform/windows/WindowObject.h"

#include <deque>
#include <memory>

namespace LumoLayer {

/// Holds an object while one of its windows handles a message. Dialogs, message boxes, menus and downloads handle
/// others meanwhile, and one of those may close the city.
///
/// So a handler finds its surroundings afterwards, but must ask whether it is still wanted: windows, layers and what
/// was being edited may be gone.
class MessageHold {
public:
    /// For the window and all that are in it now.
    void Attach(HWND window, const std::weak_ptr<void>& object);

private:
    class Listener final : public WindowObject {
    public:
        Listener(HWND window, std::weak_ptr<void> object) : m_object(std::move(object)) { SubclassWindow(window); }

    private:
        LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

        const std::weak_ptr<void> m_object;
    };

    std::deque<Listener> m_listeners;
};

} // namespace LumoLayer
