#include "tray/CVeskTrayNotifyApp.h"

#include "app/tray/TrayWindow.h"
#include "core/log/Log.h"
#include "core/system/UiLanguage.h"
#include "core/system/VersionInfo.h"
#include "core/text/StringResource.h"
#include "platform/system/Errors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Session.h"
#include "platform/windows/WindowIcons.h"
#include "strings/NotifierText.h"
#include "tray/ConnectionOptionsContext.h"
#include "tray/MainProgram.h"
#include "tray/ThreadVeskUpdate.h"
#include "tray/TrayIconEventHandlers.h"
#include "tray/TrayNotifyCommandLine.h"
#include "tray/UpdateNotificationManager.h"
#include "tray/VeskTrayNotifyState.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateGlobalLocker.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/settings/OldUpdateConfig.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

#include <cstdlib>

using namespace UpdateUtil;

namespace {

constexpr int kProgramIcon = 128;

constexpr DWORD kStartDelay = 20 * 60 * 1000;
constexpr DWORD kInstallationCheckInterval = 1000;

void Log(const std::string& text) {
    VeskLog::Log<VeskLog::lvl::INFO>(L"VeskTrayNotify") << text;
}

/// The answer of whoever then doesn't run.
bool Refuse(const std::string& reason) {
    Log(reason);
    return false;
}

void LogVersion() try {
    VeskLog::Log<VeskLog::lvl::INFO>(L"VeskTrayNotify")
        << "VelmTrayNotifier version: " << VeskCommon::CVersionInfo().FileVersionText();
} catch (const std::exception&) {
    // It only helps to read the log.
}

/// Without OpenGL, which draws nothing here and takes 50 MB. A program that this one starts may want it.
void OpenDisplay() {
    const bool hasChoice = std::getenv("GDK_GL");
    setenv("GDK_GL", "disable", /*overwrite*/ 0);
    GetSystemMetrics(SM_CXSCREEN);
    if (!hasChoice)
        unsetenv("GDK_GL");
}

} // namespace

CVeskTrayNotifyApp::CVeskTrayNotifyApp() : m_threadId(GetCurrentThreadId()) {
    GetUiLanguage().Apply();
}

CVeskTrayNotifyApp::~CVeskTrayNotifyApp() = default;

bool CVeskTrayNotifyApp::InitInstance(const std::vector<std::wstring>& arguments) {
    LogVersion();
    if (IsMainProgramRunning())
        return Refuse("No run. Vesk is running.");

    bool isBlocked = false;
    if (!RegistryHelper::IsAutoCheckEnabled(isBlocked))
        return Refuse("No run. Notifier is not required with current updates settings.");

    // Its end is that of the session, after which nothing may keep the user's home busy: so the delay needs it already.
    OpenDisplay();
    if (!HasUser())
        return Refuse("No run. There is no display.");
    WatchForSessionEnd();
    if (TrayNotifyCommandLine(arguments).m_delayedStart) {
        if (!SleepInSession(kStartDelay))
            return Refuse("No run. The session has ended.");
        if (!RegistryHelper::IsAutoCheckEnabled(isBlocked))
            return Refuse("No run 2. Notifier is not required with current updates settings.");
    }
    SetUpdatesBlocked(isBlocked);
    if (!isBlocked && RegistryHelper::IsManualUpdateMode())
        return Refuse("No run. Manual updates.");
    const bool showsBalloons = !isBlocked && !RegistryHelper::GetAutoInstall();

    SetDefaultWindowIcon(LoadSharedIcon(nullptr, kProgramIcon));
    if (!StartNotifier())
        return false;
    if (IsSessionEnding()) // before there was a window to hear of it
        return Quit("No run. The session has ended.");
    m_presenter->SetBalloonsEnabled(showsBalloons);
    StartWatching();
    if (IsMainProgramRunning())
        return Refuse("No run. Vesk was started during notifier init.");

    if (isBlocked)
        m_presenter->UpdateTrayIcon();
    else
        StartWork();
    return true;
}

int CVeskTrayNotifyApp::Run() {
    MSG message{};
    while (GetMessageW(&message, nullptr, 0, 0) > 0) {
        DispatchMessageW(&message);
        HandleEvents();
    }
    return static_cast<int>(message.wParam);
}

bool CVeskTrayNotifyApp::StartNotifier() {
    if (!TakeNotifierMutex())
        return false;

    m_updateContext = std::make_unique<UpdateUtilContext>(ErrorCallbacks(), MakeProxyOptionsRequest());
    // Nobody has asked for the notifier, so nobody is told that it waits.
    while (m_updateContext->GetGlobalLocker()->IsUpdateStarted() && SleepInSession(kInstallationCheckInterval)) {
    }

    IPackagesInfoStorage& catalogue = *m_updateContext->GetPackagesCatalog();
    m_listChanged = catalogue.GetSignaller().ConnectPackagesListChanged([this] { OnAvailableUpdatesChanged(); });
    m_trayHandlers = std::make_unique<TrayIconEventHandlers>(*this, catalogue);
    CreateTrayWindow();
    catalogue.Refresh();
    m_presenter = std::make_unique<UpdateNotificationManager>(catalogue, *m_trayWindow, StartMainProgramShowUpdates);
    return true;
}

bool CVeskTrayNotifyApp::TakeNotifierMutex() {
    m_notifierMutex.reset(CreateMutexW(nullptr, /*initialOwner*/ TRUE, L"Local\\VeskNotifier"));
    const DWORD error = GetLastError();
    if (!m_notifierMutex)
        return Quit("No run. Create Notifier mutex error=" + std::to_string(error));
    // The main program has it open too while it looks for a notifier, but doesn't hold it.
    const bool isFree = error != ERROR_ALREADY_EXISTS || WaitForSingleObject(m_notifierMutex.get(), 0) != WAIT_TIMEOUT;
    return isFree || Quit("No run. Another Notifier is running.");
}

ProxyOptionsRequest CVeskTrayNotifyApp::MakeProxyOptionsRequest() {
    m_connectionContext = std::make_shared<ConnectionOptionsContext>();
    return std::bind_front(&VeskUtil::ConnectionOptions::RequestProxyOptions,
                           VeskUtil::ConnectionOptions(m_connectionContext),
                           std::make_shared<ConnectionOptionsIdentityWrapper>());
}

void CVeskTrayNotifyApp::CreateTrayWindow() {
    m_trayWindow = std::make_unique<TrayWindow>(
        LoadStringResource(NotifierText::kTooltip), [this] { m_trayHandlers->ShowTrayMenu(); },
        [this] { m_trayHandlers->OnTrayDoubleClick(); }, [this] { m_trayHandlers->OnQuit(); });
    m_trayWindow->Create();
}

void CVeskTrayNotifyApp::StartWork() {
    m_presenter->UpdateTrayIcon();
    m_presenter->SetBalloonsEnabled(!RegistryHelper::GetAutoInstall());
    m_presenter->TellOfLastUpdate(StartMainProgramRetryUpdates);
    m_updateContext->Start();
}

void CVeskTrayNotifyApp::StopWork() {
    // First, since a thread of the engine may wait for an answer from this one.
    if (m_connectionContext)
        m_connectionContext->GetHandle()->StopAndDrop();
    m_updateContext.reset();
    m_notifierMutex.reset();
    m_trayHandlers.reset();
    m_presenter.reset();
    m_trayWindow.reset();
}

bool CVeskTrayNotifyApp::Quit(const std::string& reason) {
    Log(reason);
    StopWork();
    PostQuitMessage(0);
    return false;
}

void CVeskTrayNotifyApp::StartWatching() {
    m_updateWatcher = std::make_unique<ThreadVeskUpdate>([this] { Post(Event::UpdateFinished); });
    m_mainProgramWatcher = std::make_unique<VeskTrayNotifyState>(
        [this](bool isRunning) { Post(isRunning ? Event::MainProgramRuns : Event::MainProgramClosed); });
}

/// The loop of an open menu would lose a message that is for no window; it may take the one that only wakes the thread.
void CVeskTrayNotifyApp::Post(Event event) {
    std::unique_lock lock(m_eventsMutex);
    m_events.push_back(event);
    lock.unlock();
    PostThreadMessageW(m_threadId, WM_NULL, 0, 0);
}

void CVeskTrayNotifyApp::HandleEvents() {
    std::unique_lock lock(m_eventsMutex);
    const std::vector<Event> events = std::exchange(m_events, {});
    lock.unlock();

    for (const Event event : events)
        switch (event) {
        case Event::MainProgramClosed: OnStartWork(); break;
        case Event::MainProgramRuns: OnStopWork(); break;
        case Event::UpdateFinished: OnRestart(); break;
        }
}

void CVeskTrayNotifyApp::OnStartWork() {
    if (RegistryHelper::IsManualUpdateMode()) {
        Quit("OnStartWork(). Close, manual updates.");
        return;
    }
    Log("OnStartWork()");
    SetUpdatesBlocked(false);
    StopWork();
    if (StartNotifier())
        StartWork();
}

void CVeskTrayNotifyApp::OnStopWork() {
    if (RegistryHelper::IsManualUpdateMode()) {
        Quit("OnStopWork(). Close, manual updates.");
        return;
    }
    Log("OnStopWork()");
    if (m_updateContext)
        m_updateContext->Stop();
    if (m_presenter)
        m_presenter->HideTrayIcon();
}

void CVeskTrayNotifyApp::OnRestart() {
    Log("OnRestart(). Do nothing.");
}

void CVeskTrayNotifyApp::OnAvailableUpdatesChanged() {
    const auto isStopped = [](const auto& update) {
        return RegistryHelper::IsResting(RegistryHelper::GetStopTime(update.second.parsedName));
    };
    // One that has failed is tried again the next day.
    if (!RegistryHelper::IsAutoInstallDue() || !IsPeriodElapsed(m_lastInstallationStart, UpdatePeriod::Daily) ||
        std::ranges::all_of(*m_updateContext->GetPackagesCatalog()->GetSnapshot()->GetUpdates(), isStopped))
        return;
    StartMainProgramInstallUpdates();
    m_lastInstallationStart = GetLocalNow();
}

void CVeskTrayNotifyApp::SetUpdatesBlocked(bool blocked) {
    if (std::exchange(m_updatesBlocked, blocked) != blocked)
        Log(blocked ? "Updates fuctionality blocked." : "Updates fuctionality unblocked.");
}
