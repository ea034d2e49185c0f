#pragma once

#include "platform/windows/WindowObject.h"

namespace LumoLan {

/// Does something in a moment, when the program has finished what it is doing. Nothing after its own end.
class OnceTimer final : WindowObject {
public:
    /// Takes the place of what is still to be done. An exception ends the action.
    void Start(std::function<void()> action);
    /// Also lets go of what the action holds.
    void Stop() {
        Destroy();
        m_action = nullptr;
    }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::function<void()> m_action;
};

} // namespace LumoLan
