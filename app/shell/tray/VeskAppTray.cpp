#include "api/idl/Bases.h"
#include "api/util/ApiCall.h"
#include "app/shell/VeskApp.h"
#include "app/tray/TrayWindow.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/ProgramIcon.h"
#include "core/text/Hotkeys.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"
#include "strings/EngineText.h"
#include "strings/FrameText.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"

#include <map>

// The application's icon in the tray, and the frames that are minimised to it.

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
    VeskApp::Instance().ForEachBaseView([city](BaseViewThreadContext& context) {
        if (&context == city)
            context.Activate();
    });
}

} // namespace

void VeskApp::CreateTrayWindow(bool refreshCatalogue) {
    if (!m_tray)
        MakeTrayWindow();
    if (const VeskUpdateContext* updates = refreshCatalogue ? GetUpdateContext() : nullptr)
        updates->GetEngine().GetPackagesCatalog()->Refresh();
}

void VeskApp::MakeTrayWindow() {
    // A close request ends the loop, as the end of the session does.
    m_tray = std::make_shared<TrayWindow>(
        LoadStringResource(EngineText::kProgramName), [this] { ShowTrayMenu(); }, [this] { BringMainFrameForward(); },
        [] { PostQuitMessage(0); });
    m_tray->SetDockingAction([this] { PlaceMinimizedFrames(); });
    m_tray->Create();
    m_tray->SetIcon(nullptr, kProgramIcon);
    m_tray->ShowIcon();
}

void VeskApp::ShowTrayMenu() {
    std::multimap<std::wstring, const BaseViewThreadContext*> cities;
    ForEachBaseView([&](BaseViewThreadContext& context) {
        const std::wstring name = Ask(context.GetBaseReference(), &VeskCore::IBaseReference::get_FullName);
        cities.emplace(EscapeMnemonics(name), &context);
    });

    ActionMenu menu;
    for (const auto& [name, city] : cities)
        menu.Add(name, std::bind_front(ActivateIfOpen, city));
    menu.AddSeparator();
    menu.Add(LoadStringResource(FrameText::kExit), [this] { RequestExit(); });
    menu.RunAtCursor(m_tray->Handle());
}

void VeskApp::SetMinimizeToTray(bool minimizeToTray) {
    m_minimizeToTray = minimizeToTray;
    PlaceMinimizedFrames();
}

bool VeskApp::HidesMinimizedFrames() const {
    return m_minimizeToTray && m_tray && m_tray->IsDocked();
}

void VeskApp::PlaceMinimizedFrames() const {
    ForEachFrame([&](CommonFrame& frame) {
        if (IsIconic(frame.Handle()))
            ShowWindow(frame.Handle(), HidesMinimizedFrames() ? SW_HIDE : SW_SHOWMINNOACTIVE);
    });
}
