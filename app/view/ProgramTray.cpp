#include "app/view/ProgramTray.h"

#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/tray/TrayWindow.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramIcon.h"
#include "core/text/Hotkeys.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"
#include "strings/EngineText.h"
#include "strings/FrameText.h"

#include <map>

namespace {

/// A menu whose items run functions.
class ActionMenu {
public:
    ActionMenu() = default;
    ActionMenu(const ActionMenu&) = delete;
    ActionMenu& operator=(const ActionMenu&) = delete;
    ~ActionMenu() { DestroyMenu(m_menu); }

    void Add(const std::wstring& text, std::function<void()> action) {
        m_actions.push_back(std::move(action));
        AppendMenuW(m_menu, MF_STRING, m_actions.size(), text.c_str());
    }

    /// Not at the top.
    void AddSeparator() {
        if (!m_actions.empty())
            AppendMenuW(m_menu, MF_SEPARATOR, 0, nullptr);
    }

    void RunAtCursor(HWND owner) const {
        POINT cursor{};
        GetCursorPos(&cursor);
        if (const int chosen =
                TrackPopupMenu(m_menu, TPM_RETURNCMD | TPM_NONOTIFY, cursor.x, cursor.y, 0, owner, nullptr))
            m_actions[chosen - 1]();
    }

private:
    HMENU m_menu = CreatePopupMenu();
    std::vector<std::function<void()>> m_actions;
};

/// The city may have been closed while the menu was open.
void ActivateIfOpen(const BaseViewThreadContext* city) {
    OpenFrames::Instance().ForEachBaseView([city](BaseViewThreadContext& context) {
        if (&context == city)
            context.Activate();
    });
}

} // namespace

ProgramTray& ProgramTray::Instance() {
    // Never destroyed: what ends with the process may still ask for the icon.
    static ProgramTray& tray = *new ProgramTray;
    return tray;
}

void ProgramTray::CreateTrayWindow() {
    if (m_window)
        return;
    // A close request ends the loop, as the end of the session does.
    m_window = std::make_shared<TrayWindow>(
        LoadStringResource(EngineText::kProgramName), [this] { ShowTrayMenu(); },
        [] { OpenFrames::Instance().BringMainFrameForward(); }, [] { PostQuitMessage(0); });
    m_window->SetDockingAction([this] { PlaceMinimizedFrames(); });
    m_window->Create();
    m_window->SetIcon(nullptr, kProgramIcon);
    m_window->ShowIcon();
}

void ProgramTray::ShowTrayMenu() const {
    std::multimap<std::wstring, const BaseViewThreadContext*> cities;
    OpenFrames::Instance().ForEachBaseView([&](BaseViewThreadContext& context) {
        const std::wstring name = Ask(context.GetBaseReference(), &VeskCore::IBaseReference::get_FullName);
        cities.emplace(EscapeMnemonics(name), &context);
    });

    ActionMenu menu;
    for (const auto& [name, city] : cities)
        menu.Add(name, std::bind_front(ActivateIfOpen, city));
    menu.AddSeparator();
    menu.Add(LoadStringResource(FrameText::kExit), [] { OpenFrames::Instance().RequestExit(); });
    menu.RunAtCursor(m_window->Handle());
}

void ProgramTray::SetMinimizeToTray(bool minimizeToTray) {
    m_minimizeToTray = minimizeToTray;
    PlaceMinimizedFrames();
}

bool ProgramTray::HidesMinimizedFrames() const {
    return m_minimizeToTray && m_window && m_window->IsDocked();
}

void ProgramTray::PlaceMinimizedFrames() const {
    OpenFrames::Instance().ForEachFrame([&](CommonFrame& frame) {
        if (IsIconic(frame.Handle()))
            ShowWindow(frame.Handle(), HidesMinimizedFrames() ? SW_HIDE : SW_SHOWMINNOACTIVE);
    });
}
