#include "update/engine/threads/DirectoryWatcher.h"

#include "core/Exceptions.h"
#include "platform/sync/ChangeNotifications.h"
#include "platform/sync/Sync.h"

namespace UpdateUtil::Helpers {
namespace {

constexpr DWORD kSettlingTime = 1000;

} // namespace

DirectoryWatcher::DirectoryWatcher(const std::wstring& folder, HANDLE stopEvent)
    : m_stopEvent(stopEvent), m_notification(FindFirstChangeNotificationW(folder.c_str(), /*watchSubtree*/ TRUE,
                                                                          FILE_NOTIFY_CHANGE_FILE_NAME)) {}

void DirectoryWatcher::Close() {
    if (m_notification != INVALID_HANDLE_VALUE)
        FindCloseChangeNotification(std::exchange(m_notification, INVALID_HANDLE_VALUE));
}

bool DirectoryWatcher::Wait(DWORD milliseconds) {
    const HANDLE objects[] = {m_stopEvent, m_notification};
    const DWORD count = m_notification == INVALID_HANDLE_VALUE ? 1 : 2;
    const DWORD result = WaitForMultipleObjects(count, objects, FALSE, milliseconds);
    if (result == WAIT_OBJECT_0)
        throw Tesvil::exception("Stop Event Triggered");

    const bool hasChanged = result == WAIT_OBJECT_0 + 1;
    if (result == WAIT_FAILED || (hasChanged && !FindNextChangeNotification(m_notification)))
        Close();
    return hasChanged;
}

bool SettledChangeWaiter::WaitForSettledChange() {
    while (!m_watcher.Wait(INFINITE)) {
    }
    while (m_watcher.Wait(kSettlingTime)) {
    }
    return true;
}

} // namespace UpdateUtil::Helpers
