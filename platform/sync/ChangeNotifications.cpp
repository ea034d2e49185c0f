#include "platform/sync/ChangeNotifications.h"

#include "platform/files/FileObject.h"
#include "platform/files/Paths.h"
#include "platform/sync/InputWatch.h"
#include "platform/sync/Waitable.h"
#include "platform/system/Errors.h"

#include <atomic>
#include <cstring>
#include <filesystem>
#include <sys/inotify.h>

namespace fs = std::filesystem;
using namespace Platform;

namespace {

constexpr std::uint32_t kNameEvents = IN_CREATE | IN_DELETE | IN_MOVE;

class FolderWatch : public Waitable {
public:
    FolderWatch(fs::path folder, bool subtree, DWORD filter)
        : m_folder(std::move(folder)), m_subtree(subtree), m_filter(filter) {}

    /// False, with errno, when the folder itself cannot be watched. Watching a folder twice changes nothing.
    bool WatchFolders() const {
        if (!Watch(m_folder))
            return false;
        if (!m_subtree)
            return true;
        std::error_code error; // folders may go while they are listed
        fs::recursive_directory_iterator entry(m_folder, fs::directory_options::skip_permission_denied, error);
        for (; entry != fs::recursive_directory_iterator(); entry.increment(error))
            if (!entry->is_symlink(error))
                Watch(entry->path());
        return true;
    }

    void Rearm() { m_signalled = false; }

    State TryAcquire() override {
        if (!m_signalled && ReadEvents())
            m_signalled = true;
        return m_signalled ? State::Signalled : State::Unsignalled;
    }

    bool NeedsPolling() const override { return true; }

    bool WakeByItself() override {
        m_wakes = m_wakes || WakeOnInput(m_events.Get());
        return m_wakes;
    }

private:
    bool Watch(const fs::path& folder) const {
        return inotify_add_watch(m_events.Get(), folder.c_str(), kNameEvents | IN_MODIFY | IN_ATTRIB | IN_ONLYDIR) >= 0;
    }

    bool Matches(std::uint32_t event) const {
        if (event & kNameEvents)
            return m_filter & (event & IN_ISDIR ? FILE_NOTIFY_CHANGE_DIR_NAME : FILE_NOTIFY_CHANGE_FILE_NAME);
        if (event & IN_MODIFY)
            return m_filter & (FILE_NOTIFY_CHANGE_SIZE | FILE_NOTIFY_CHANGE_LAST_WRITE);
        return event & IN_ATTRIB ? m_filter & FILE_NOTIFY_CHANGE_ATTRIBUTES : event & IN_Q_OVERFLOW;
    }

    /// Takes all events that have come, and tells whether one of them matters.
    bool ReadEvents() const {
        bool matched = false;
        bool newFolders = false;
        char buffer[4096];
        for (ssize_t size; (size = read(m_events.Get(), buffer, sizeof buffer)) > 0;) {
            inotify_event event;
            for (ssize_t at = 0; at < size; at += sizeof event + event.len) {
                std::memcpy(&event, buffer + at, sizeof event);
                matched |= Matches(event.mask);
                newFolders |= m_subtree && event.mask & IN_ISDIR && event.mask & (IN_CREATE | IN_MOVED_TO);
            }
        }
        if (newFolders)
            WatchFolders();
        // What happened in a new folder before it was watched is unknown, so it counts as a change.
        return matched || newFolders;
    }

    const Descriptor m_events{inotify_init1(IN_NONBLOCK | IN_CLOEXEC)};
    const fs::path m_folder;
    const bool m_subtree;
    const DWORD m_filter;
    std::atomic<bool> m_signalled = false;
    bool m_wakes = false;
};

} // namespace

HANDLE FindFirstChangeNotificationW(const wchar_t* folder, BOOL watchSubtree, DWORD filter) {
    std::error_code ignored; // an empty result cannot be watched
    const fs::path full = fs::absolute(NativePath(folder), ignored);
    auto watch = std::make_shared<FolderWatch>(full, watchSubtree, filter);
    if (watch->WatchFolders())
        return OpenHandle(std::move(watch));
    FailForPath(full);
    return INVALID_HANDLE_VALUE;
}

BOOL FindNextChangeNotification(HANDLE notification) {
    const auto watch = FromHandle<FolderWatch>(notification);
    if (watch)
        watch->Rearm();
    return watch != nullptr;
}

BOOL FindCloseChangeNotification(HANDLE notification) {
    return FromHandle<FolderWatch>(notification) && CloseHandle(notification);
}
