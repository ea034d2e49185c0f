#include "app/shell/RestartForUpdate.h"

#include "app/tray/Launch.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/CommonFrame.h"
#include "app/view/OpenFrames.h"
#include "app/view/options/RecentUsedBases.h"
#include "city/City.h"
#include "data/file/vesk_data_file.h"
#include "platform/sync/Clock.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/LastInput.h"
#include "ui/dialogs/CCloseByUpdateClientDlg.h"
#include "update/client/Alarm.h"
#include "update/settings/UpdateSettings.h"

#include <algorithm>

namespace {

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

/// Whether what the user has typed in a dialog of a city would be lost with its frame.
bool IsUserInDialog() {
    const auto restsBelowDialog = [](const CommonFrame* frame) {
        return frame->GetViewContext() && !IsWindowEnabled(frame->Handle());
    };
    bool isWriting = false;
    EnumWindows([&](HWND window) { return !(isWriting = IsBeingWritten(window)); });
    return isWriting || std::ranges::any_of(OpenFrames::Instance().GetFrames(), restsBelowDialog);
}

/// For the next start.
void KeepCitiesOpen() {
    std::vector<std::wstring> cities;
    OpenFrames::Instance().ForEachBaseView(
        [&](BaseViewThreadContext& context) { cities.push_back(context.GetCity().GetDataFile().path()); });
    if (cities.size() > 1) // a single one opens anyway
        RecentUsedBases::Instance().KeepOpen(cities);
}

} // namespace

RestartForUpdate::RestartForUpdate() = default;

RestartForUpdate::~RestartForUpdate() = default;

void RestartForUpdate::Offer(bool isWanted) {
    if (m_state != State::Asking)
        m_state = State::Offered;
    m_isWanted = isWanted;
    m_offerTime = GetTickCount();
    m_alarm = std::make_unique<Alarm>([this] {
        m_alarm->Set(kAbsenceCheckInterval);
        if (m_state == State::Offered && IsUserAway())
            RequestQuestion();
    });
    m_alarm->Set(kAbsenceCheckInterval);
}

void RestartForUpdate::OnIdle() {
    if (m_isWanted)
        RequestQuestion();
}

void RestartForUpdate::RequestQuestion() {
    if (m_state != State::Offered || IsUserInDialog())
        return;
    m_state = State::None;
    if (const CommonFrame* frame = OpenFrames::Instance().GetLastBaseViewFrame())
        PostMessageW(frame->Handle(), WM_CLOSE, kCloseForUpdateWParam, kCloseForUpdateLParam);
}

bool RestartForUpdate::IsUserAway() const {
    return GetTickCount() - m_offerTime >= kAbsence && GetIdleTime() >= kAbsence;
}

bool RestartForUpdate::IsCloseForUpdate(WPARAM wParam, LPARAM lParam) {
    return wParam == kCloseForUpdateWParam && lParam == kCloseForUpdateLParam;
}

void RestartForUpdate::AskToCloseForUpdate(CommonFrame& frame) {
    // Of several frames that are asked, one asks the user.
    const CommonFrame* mainFrame = OpenFrames::Instance().GetMainFrame();
    if (m_state == State::Asking || (mainFrame != &frame && mainFrame && mainFrame->GetViewContext()))
        return;

    if (IsUserInDialog()) {
        m_state = State::Offered;
        return;
    }

    m_state = State::Asking;
    const std::shared_ptr<void> end(nullptr, [this, offerTime = m_offerTime](void*) {
        if (m_state == State::Asking) // refused, but not for what has been installed meanwhile
            m_state = m_offerTime == offerTime ? State::None : State::Offered;
    });
    using Question = CCloseByUpdateClientDlg;
    const INT_PTR answer = Question([this] { return IsAllInputSeen() && IsUserAway(); }).DoModal();
    if (answer != IDOK && answer != Question::kNobodyThere)
        return;
    // Another city's windows work on beside the question, and a dialog there holds up its end.
    const bool isHeldUp = IsUserInDialog() || (answer == Question::kNobodyThere && !IsUserAway());
    m_state = isHeldUp ? State::Offered : State::None;
    if (isHeldUp)
        return;
    m_isAgreed = true;
    m_isBehind = answer == Question::kNobodyThere && !GetForegroundWindow();
    KeepCitiesOpen();
    OpenFrames::Instance().RequestExit();
}

void RestartForUpdate::Stop() {
    m_alarm.reset();
}

void RestartForUpdate::LaunchSuccessor() const {
    if (m_isAgreed)
        LaunchMainProgram(m_isBehind ? L"-Behind" : L"");
    else if (!UpdateUtil::RegistryHelper::IsManualUpdateMode())
        LaunchTrayNotifier();
}
