#include "app/shell/VeskApp.h"
#include "app/shell/start/RunningInstance.h"
#include "app/shell/start/StartMessages.h"
#include "app/tray/Launch.h"
#include "app/view/CommonFrame.h"
#include "app/view/options/RecentUsedBases.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "platform/sync/Clock.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/Session.h"
#include "ui/dialogs/CCloseByUpdateClientDlg.h"
#include "update/client/Alarm.h"
#include "update/client/VeskUpdateClient.h"
#include "update/installer/OldClientRemoval.h"
#include "update/settings/OldUpdateConfig.h"
#include "update/settings/UpdateSettings.h"

#include <ranges>

// The program's own updates.

namespace {

constexpr const wchar_t* kChannel = L"StartUp";

// The parameters of the WM_CLOSE that asks to close for an update.
constexpr WPARAM kCloseForUpdateWParam = 175;
constexpr LPARAM kCloseForUpdateLParam = 250;

/// After that long without input nobody is at work.
constexpr DWORD kAbsence = 600'000;
constexpr UINT kAbsenceCheckInterval = 10'000;

/// Whether the window holds a text that the user has typed and a dialog takes with its "OK". That is no search: the
/// catalogue has no such button, and the fields for a route are of another class.
bool HasUnsavedText(HWND window, bool hasOK = false) {
    hasOK |= GetDlgItem(window, IDOK) != nullptr;
    if (hasOK && GetClassNameW(window) == WC_EDIT && SendMessageW(window, EM_CANUNDO, 0, 0))
        return true;
    HWND child = GetWindow(window, GW_CHILD);
    while (child && !HasUnsavedText(child, hasOK))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

/// A modeless dialog is out of sight while its frame is minimised.
bool IsBeingWritten(HWND window) {
    const bool isOpen = IsWindowVisible(window) || IsIconic(GetWindow(window, GW_OWNER));
    return isOpen && GetClassNameW(window) == WC_DIALOG && HasUnsavedText(window);
}

} // namespace

void VeskApp::StartOldClientRemoval() {
    UpdateUtil::RegistryHelper::ApplyOldConfigOnce();
    // Its end gives the loop a turn, in which the commands become enabled.
    if (OldClientRemoval::IsNeeded())
        m_oldClientRemoval = std::make_shared<OldClientRemoval>(
            [uiThread = GetCurrentThreadId()] { PostThreadMessageW(uiThread, WM_NULL, 0, 0); });
}

bool VeskApp::IsUpdateThreadRunning() const {
    return m_oldClientRemoval && m_oldClientRemoval->IsRunning();
}

void VeskApp::CreateUpdateClient() try {
    m_updateClient = std::make_shared<VeskUpdateClient>();
} catch (const tstd::umsgexception&) {
    VeskLog::Log<VeskLog::ERROR>(kChannel) << "Initialization of update client was failed.";
}

VeskUpdateContext* VeskApp::GetUpdateContext() const {
    return m_updateClient ? m_updateClient->GetContext() : nullptr;
}

void VeskApp::RunUpdateClientAction(bool showCentre) {
    if (!m_updateClient)
        m_updateClient = std::make_shared<VeskUpdateClient>();
    if (showCentre)
        m_updateClient->ShowUpdateCentre(/*downloadView*/ false);
    else
        m_updateClient->StartBackgroundChecks();
}

void VeskApp::UpdateUnattended() {
    if (!m_updateClient)
        return;
    m_updatesUnattended = true;
    m_updateClient->UpdateUnattended();
}

/// Where nobody could use the centre, the message goes to the error stream.
void VeskApp::OfferUpdateCentre() try {
    if (!HasUpdateClient() || !HasUser())
        return ShowNoCityAtAll();
    CreateTrayWindow();
    RunUpdateClientAction(/*showCentre*/ true);
} catch (const tstd::umsgexception&) {
    ShowNoCityAtAll();
}

void VeskApp::OnUpdateMessage(UINT message) try {
    if (message == kShutDownUpdates)
        ReleaseLater({this, [](VeskApp* app) { // a dialog of the closed centre may still be running
                          if (app->m_updateClient && !app->m_updateClient->IsUpdateFrameVisible())
                              app->m_updateClient->Shutdown();
                      }});
    else if (message == kQuitWithoutFrames) // unless somebody has opened a window meanwhile
        m_updatesUnattended = false;
    else if (message == kShowUpdateCentre && m_updateClient)
        RunUpdateClientAction(/*showCentre*/ true);
} catch (const tstd::umsgexception&) {
    // The client has logged why the centre doesn't open.
}

void VeskApp::OfferRestart(bool isWanted) {
    m_offersRestart = true;
    m_isRestartWanted = isWanted;
    m_restartOfferTime = GetTickCount();
    // It gives the loop the turns in which the absence is noticed.
    m_restartAlarm = std::make_shared<Alarm>([this] { m_restartAlarm->Set(kAbsenceCheckInterval); });
    m_restartAlarm->Set(kAbsenceCheckInterval);
}

bool VeskApp::IsTimeToOfferRestart() const {
    return (m_isRestartWanted || IsUserAway()) && !IsUserInDialog();
}

bool VeskApp::IsUserAway() const {
    const DWORD now = GetTickCount();
    if (now - GetOwnLastInputTime() < kAbsence || now - m_restartOfferTime < kAbsence)
        return false;
    // Perhaps at work in another program.
    LASTINPUTINFO input{.cbSize = sizeof input, .dwTime = 0};
    return !GetLastInputInfo(&input) || now - input.dwTime >= kAbsence;
}

void VeskApp::RequestCloseForUpdate() const {
    for (const CommonFrame* frame : m_frames | std::views::reverse)
        if (frame->GetViewContext()) {
            PostMessageW(frame->Handle(), WM_CLOSE, kCloseForUpdateWParam, kCloseForUpdateLParam);
            return;
        }
}

bool VeskApp::IsCloseForUpdate(WPARAM wParam, LPARAM lParam) {
    return wParam == kCloseForUpdateWParam && lParam == kCloseForUpdateLParam;
}

void VeskApp::AskToCloseForUpdate(CommonFrame& frame) {
    // Of several frames that are asked, one asks the user.
    const CommonFrame* mainFrame = GetMainFrame();
    if (m_asksToClose || (mainFrame != &frame && mainFrame && mainFrame->GetViewContext()))
        return;

    m_asksToClose = true;
    const std::shared_ptr<void> end(nullptr, [this](void*) { m_asksToClose = false; });
    m_offersRestart = IsUserInDialog();
    if (m_offersRestart)
        return;
    using Question = CCloseByUpdateClientDlg;
    const INT_PTR answer = Question([this] { return IsUserAway(); }).DoModal();
    if (answer != IDOK && answer != Question::kNobodyThere)
        return;
    // Another city's windows work on beside the question, and a dialog there holds up its end.
    m_offersRestart = IsUserInDialog() || (answer == Question::kNobodyThere && !IsUserAway());
    if (m_offersRestart)
        return;

    m_restartsForUpdate = true;
    const std::vector<std::wstring> cities = GetOpenFiles();
    if (cities.size() > 1) // a single one opens anyway
        GetRecentUsedBases().KeepOpen(cities);
    RequestExit();
}

void VeskApp::ReopenCities() {
    // One of them is open already. The last one, which was active, comes to the front.
    for (const std::wstring& city : GetRecentUsedBases().TakeKeptOpen())
        m_instance->Postpone({city});
    m_instance->ResumePostponed();
}

bool VeskApp::IsUserInDialog() const {
    const auto restsBelowDialog = [](const CommonFrame* frame) {
        return frame->GetViewContext() && !IsWindowEnabled(frame->Handle());
    };
    bool isWriting = false;
    EnumWindows([&](HWND window) { return !(isWriting = IsBeingWritten(window)); });
    return isWriting || std::ranges::any_of(m_frames, restsBelowDialog);
}

bool VeskApp::ShutDownUpdates() {
    if (!m_updateClient)
        return false;
    m_updateClient->Shutdown();
    m_restartAlarm.reset();
    const bool hasFirstCity = IsRunningWithoutCityData() && m_updateClient->WasPackageInstalled();
    m_updateClient.reset();
    return m_restartsForUpdate || hasFirstCity;
}

void VeskApp::LaunchSuccessor(bool restarts) const {
    if (restarts)
        LaunchMainProgram();
    else if (!UpdateUtil::RegistryHelper::IsManualUpdateMode())
        LaunchTrayNotifier();
}
