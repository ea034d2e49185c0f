#include "platform/windows/NotifyIcons.h"

#include "platform/drawing/Internal.h"
#include "platform/windows/display/Display.h"
#include "platform/windows/queue/DisplayEvents.h"
#include "platform/windows/shell/Balloon.h"
#include "platform/windows/tree/Window.h"

#include <map>

using namespace Platform;

namespace {

struct NotifyIcon {
    UINT callbackMessage = 0;
    HICON icon = nullptr;
    std::wstring tip;
    bool docked = false;
    /// Made and destroyed without the lock.
    std::shared_ptr<Balloon> balloon;
};

/// Guarded by the scheduler's lock. Never destroyed: the display thread reports until the process is gone.
std::map<TrayIconId, NotifyIcon>& Icons() {
    static auto& icons = *new std::map<TrayIconId, NotifyIcon>;
    return icons;
}

/// Takes the lock, and lets `change` work on the icon; false when that does not exist.
template <class Change>
bool ChangeIcon(TrayIconId id, Change change) {
    const Lock lock = LockScheduler();
    const auto found = Icons().find(id);
    if (found != Icons().end())
        change(found->second);
    return found != Icons().end();
}

void Tell(TrayIconId id, UINT event) {
    UINT message = 0;
    if (ChangeIcon(id, [&](const NotifyIcon& icon) { message = icon.callbackMessage; }) && message)
        PostMessageW(id.window, message, id.id, event);
}

/// The one before ends after the lock is let go.
void ReplaceBalloon(TrayIconId id, std::shared_ptr<Balloon> balloon) {
    ChangeIcon(id, [&](NotifyIcon& icon) { icon.balloon.swap(balloon); });
}

bool Add(TrayIconId id) {
    const Lock lock = LockScheduler();
    return Require(id.window) && Icons().try_emplace(id).second;
}

bool Modify(TrayIconId id, const NOTIFYICONDATAW& data) {
    HICON picture = nullptr;
    std::wstring tip;
    const bool exists = ChangeIcon(id, [&](NotifyIcon& icon) {
        if (data.uFlags & NIF_MESSAGE)
            icon.callbackMessage = data.uCallbackMessage;
        picture = icon.icon = data.uFlags & NIF_ICON ? data.hIcon : icon.icon;
        tip = icon.tip = data.uFlags & NIF_TIP ? data.szTip : icon.tip;
    });
    if (!exists)
        return false;

    TheDisplay().UpdateTrayIcon(id, {FindIconPicture(picture), tip});
    if (data.uFlags & NIF_INFO) {
        const Balloon::Content content{picture, data.szInfoTitle, data.szInfo, data.uTimeout};
        ReplaceBalloon(id, std::make_shared<Balloon>(content, [id](UINT event) { Tell(id, event); }));
    }
    return true;
}

bool Delete(TrayIconId id) {
    ReplaceBalloon(id, nullptr);
    TheDisplay().RemoveTrayIcon(id);
    const Lock lock = LockScheduler();
    return Icons().erase(id);
}

} // namespace

void Platform::ReportTrayClick(TrayIconId id, UINT event, POINT screenPoint) {
    ReportCall();
    ChangeIcon(id, [&](const NotifyIcon&) { Screen().pointer = screenPoint; });
    if (IsWindowEnabled(id.window))
        Tell(id, event);
}

void Platform::ReportTrayDocking(TrayIconId id, bool docked) {
    ChangeIcon(id, [&](NotifyIcon& icon) { icon.docked = docked; });
    Tell(id, NIN_DOCKINGCHANGE);
}

BOOL Shell_NotifyIconW(DWORD action, const NOTIFYICONDATAW* data) {
    const TrayIconId id{data->hWnd, data->uID};
    switch (action) {
    case NIM_ADD: return Add(id) && Modify(id, *data);
    case NIM_MODIFY: return Modify(id, *data);
    case NIM_DELETE: return Delete(id);
    default: SetLastError(ERROR_INVALID_PARAMETER); return FALSE;
    }
}

bool IsNotifyIconDocked(HWND window, UINT id) {
    bool docked = false;
    ChangeIcon({window, id}, [&](const NotifyIcon& icon) { docked = icon.docked; });
    return docked;
}
