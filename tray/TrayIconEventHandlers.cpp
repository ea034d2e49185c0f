#include "tray/TrayIconEventHandlers.h"

#include "app/tray/TrayWindow.h"
#include "core/text/StringResource.h"
#include "platform/windows/Input.h"
#include "platform/windows/Menus.h"
#include "platform/windows/Messages.h"
#include "strings/NotifierText.h"
#include "tray/CVeskTrayNotifyApp.h"
#include "tray/MainProgram.h"
#include "update/engine/IPackagesInfoStorage.h"

namespace {

enum Command : UINT { kStart = 94, kInstallUpdates = 95, kCheckUpdates = 97, kExit = 99 };

void AddItem(HMENU menu, Command command, UINT text, bool isDefault = false) {
    AppendMenuW(menu, isDefault ? MF_DEFAULT : MF_STRING, command, LoadStringResource(text).c_str());
}

void AddSeparator(HMENU menu) {
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
}

} // namespace

bool TrayIconEventHandlers::AreUpdatesAvailable() const {
    return !m_app.IsUpdatesBlocked() && m_catalogue.GetSnapshot()->HasUpdates();
}

void TrayIconEventHandlers::ShowTrayMenu() const {
    switch (ChooseCommand()) {
    case kStart: return StartMainProgram();
    case kInstallUpdates:
    case kCheckUpdates: return StartMainProgramShowUpdates();
    case kExit: return OnQuit();
    }
}

int TrayIconEventHandlers::ChooseCommand() const {
    const HMENU menu = CreatePopupMenu();
    FillMenu(menu);
    POINT cursor{};
    GetCursorPos(&cursor);
    const HWND owner = m_app.GetTrayWindow()->Handle();
    SetForegroundWindow(owner);
    const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, cursor.x, cursor.y, 0, owner, nullptr);
    DestroyMenu(menu);
    return chosen;
}

void TrayIconEventHandlers::FillMenu(HMENU menu) const {
    const bool areAvailable = AreUpdatesAvailable();
    AddItem(menu, kStart, NotifierText::kStart, /*isDefault*/ !areAvailable);
    if (!m_app.IsUpdatesBlocked()) {
        AddSeparator(menu);
        AddItem(menu, areAvailable ? kInstallUpdates : kCheckUpdates,
                areAvailable ? NotifierText::kInstallUpdates : NotifierText::kCheckUpdates, /*isDefault*/ areAvailable);
    }
    AddSeparator(menu);
    AddItem(menu, kExit, NotifierText::kExit);
}

void TrayIconEventHandlers::OnTrayDoubleClick() const {
    if (AreUpdatesAvailable())
        StartMainProgramShowUpdates();
    else
        StartMainProgram();
}

void TrayIconEventHandlers::OnQuit() const {
    PostQuitMessage(0);
}
