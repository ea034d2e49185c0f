#pragma once

#include "platform/windows/Accelerators.h"
#include "platform/windows/InputHook.h"
#include "platform/windows/ToolBar.h"
#include "platform/windows/WindowObject.h"

#include <set>

namespace LumoLayer {

/// The places from which the user gives commands: the two tool bars, the tree's menu, and the keyboard while it is in
/// the page. The commands are those of TLayerActions; all start enabled.
class CommandBars {
public:
    /// Bars and keys send WM_COMMAND to the page, in which the bars are made. The list has TreePictures.
    CommandBars(HWND page, HIMAGELIST pictures);
    ~CommandBars();
    CommandBars(const CommandBars&) = delete;
    CommandBars& operator=(const CommandBars&) = delete;

    HWND barMain() const { return m_main.Handle(); }
    HWND barButtons() const { return m_buttons.Handle(); }

    void Enable(int command, bool enabled);
    bool IsEnabled(int command) const { return !m_disabled.contains(command); }

    /// What the user chooses in the tree's menu, or 0. Handles messages.
    int AskMenu(POINT screenPoint) const;

private:
    bool OnKey(const MSG& message) const;

    const HWND m_page;
    const HIMAGELIST m_pictures;
    WindowObject m_main;
    WindowObject m_buttons;
    const HACCEL m_keys;
    const InputHook m_hook;
    std::set<int> m_disabled;
};

} // namespace LumoLayer
