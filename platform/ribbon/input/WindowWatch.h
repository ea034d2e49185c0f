#pragma once

#include "platform/windows/WindowObject.h"

namespace Platform {

/// Tells a function of each message of somebody else's window, before the window gets it. The function must not destroy
/// the watch.
class WindowWatch final : public WindowObject {
public:
    using Function = std::function<void(UINT message, WPARAM wParam)>;

    WindowWatch(HWND window, Function function) : m_function(std::move(function)) { SubclassWindow(window); }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        m_function(message, wParam);
        return WindowObject::OnMessage(message, wParam, lParam);
    }

    Function m_function;
};

} // namespace Platform
