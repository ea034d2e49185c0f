#pragma once

#include "core/file/UniqueHandle.h"
#include "update/engine/Connection.h"
#include "update/protocol/IRequestContext.h"
#include "update/settings/LocalTime.h"

#include <mutex>
#include <vector>

class ConnectionOptionsContext;
class ThreadVeskUpdate;
class TrayIconEventHandlers;
class TrayWindow;
class UpdateNotificationManager;
class VeskTrayNotifyState;

namespace UpdateUtil {
class UpdateUtilContext;
}

/// The notifier: while the main program is closed, it looks for updates as the user's settings say, and tells of them
/// in the tray, or has the main program install them. It has no other window. While the main program runs it pauses.
/// Every call is for the thread that makes the object.
class CVeskTrayNotifyApp {
public:
    CVeskTrayNotifyApp();
    ~CVeskTrayNotifyApp();

    // The program's life, in this order. ExitInstance follows also when there is nothing to run for.

    /// False when there is nothing to run for; the log tells why. A delayed start takes twenty minutes.
    bool InitInstance(const std::vector<std::wstring>& arguments);
    int Run();
    void ExitInstance() { StopWork(); }

    /// An older update client owns the updates, until the main program has run once.
    bool IsUpdatesBlocked() const { return m_updatesBlocked; }
    /// Null while the notifier neither works nor pauses.
    TrayWindow* GetTrayWindow() const { return m_trayWindow.get(); }

private:
    /// What the watching threads tell.
    enum class Event { MainProgramClosed, MainProgramRuns, UpdateFinished };

    /// Makes all that is needed for the work. Otherwise the program is to end.
    bool StartNotifier();
    bool TakeNotifierMutex();
    UpdateUtil::ProxyOptionsRequest MakeProxyOptionsRequest();
    void CreateTrayWindow();
    void StartWork();
    void StopWork();
    bool Quit(const std::string& reason);

    void StartWatching();
    /// From any thread.
    void Post(Event event);
    void HandleEvents();
    void OnStartWork();
    void OnStopWork();
    void OnRestart();
    void OnAvailableUpdatesChanged();

    void SetUpdatesBlocked(bool blocked);

    const DWORD m_threadId;
    std::optional<UpdateUtil::LocalTime> m_lastInstallationStart;
    bool m_updatesBlocked = false;

    Tesvil::unique_handle m_notifierMutex;
    std::shared_ptr<ConnectionOptionsContext> m_connectionContext;
    std::unique_ptr<UpdateUtil::UpdateUtilContext> m_updateContext;
    UpdateUtil::Connection m_listChanged;
    std::unique_ptr<TrayIconEventHandlers> m_trayHandlers;
    std::unique_ptr<TrayWindow> m_trayWindow;
    std::unique_ptr<UpdateNotificationManager> m_presenter;

    std::mutex m_eventsMutex;
    std::vector<Event> m_events;
    std::unique_ptr<ThreadVeskUpdate> m_updateWatcher;
    std::unique_ptr<VeskTrayNotifyState> m_mainProgramWatcher;
};
