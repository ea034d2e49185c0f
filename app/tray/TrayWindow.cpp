#include "app/tray/TrayWindow.h"

#include "core/log/Log.h"
#include "core/text/Replace.h"
#include "platform/windows/Input.h"
#include "platform/windows/LastInput.h"
#include "platform/windows/WindowIcons.h"

namespace {

using Info = VeskLog::Log<VeskLog::lvl::INFO>;

constexpr const wchar_t* kChannel = L"TrayWindow";

constexpr UINT kIconMessage = WM_APP + 1;
constexpr UINT_PTR kSingleClickTimer = 1;
constexpr UINT_PTR kReturnTimer = 2;

/// After that long without input nobody would see a balloon.
constexpr DWORD kAbsence = 60'000;
constexpr UINT kReturnCheckInterval = 20'000;

constexpr std::size_t kLongestTooltip = 128;
constexpr std::size_t kLongestBalloonTitle = 64;

/// A copy, since the action may destroy its holder.
void Run(TrayWindow::Action action) {
    if (action)
        action();
}

/// Only if the desktop tells.
bool IsUserAway() {
    LASTINPUTINFO input{sizeof input, 0};
    return IsAllInputSeen() && GetLastInputInfo(&input) && GetTickCount() - input.dwTime >= kAbsence;
}

} // namespace

TrayWindow::TrayWindow(std::wstring baseTooltip, Action onMenu, Action onDoubleClick, Action onClose)
    : m_baseTooltip(std::move(baseTooltip)), m_onMenu(std::move(onMenu)), m_onDoubleClick(std::move(onDoubleClick)),
      m_onClose(std::move(onClose)) {
    m_data.uCallbackMessage = kIconMessage;
    SetTooltip({});
}

TrayWindow::~TrayWindow() {
    Destroy();
}

void TrayWindow::SetIcon(HMODULE module, int resource) {
    m_data.hIcon = LoadSharedIcon(module, resource);
    if (m_iconShown)
        Notify(NIM_MODIFY, NIF_ICON);
}

void TrayWindow::SetTooltip(const std::wstring& text) {
    m_data.szTip = TruncateWithEllipsis(text.empty() ? m_baseTooltip : m_baseTooltip + L'\n' + text, kLongestTooltip);
    if (m_iconShown && m_balloons.empty())
        Notify(NIM_MODIFY, NIF_TIP);
}

void TrayWindow::ShowIcon() {
    if (m_iconShown || !Handle() || !m_data.hIcon)
        return;
    Info(kChannel) << "Showing the icon.";
    m_iconShown = Notify(NIM_ADD, NIF_MESSAGE | NIF_ICON | NIF_TIP);
    ShowNextBalloon();
}

void TrayWindow::HideIcon() {
    if (!std::exchange(m_iconShown, false))
        return;
    Info(kChannel) << "Hiding the icon.";
    Notify(NIM_DELETE, 0);
}

bool TrayWindow::IsDocked() const {
    return IsNotifyIconDocked(Handle(), m_data.uID);
}

void TrayWindow::ShowBalloon(BalloonItem item) {
    if (item.isOffer)
        DropWaitingOffer();
    if (IsUserAway()) // the same may come again and again until he is back
        DropWaiting([&](const BalloonItem& each) { return each.title == item.title && each.text == item.text; });
    m_balloons.push_back(std::move(item));
    ShowNextBalloon();
}

void TrayWindow::DropWaitingOffer() {
    DropWaiting(&BalloonItem::isOffer);
}

void TrayWindow::DropWaiting(const std::function<bool(const BalloonItem&)>& isMeant) {
    const auto waiting = m_balloons.begin() + m_balloonShown;
    m_balloons.erase(std::remove_if(waiting, m_balloons.end(), isMeant), m_balloons.end());
}

LRESULT TrayWindow::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case kIconMessage: OnIconEvent(static_cast<UINT>(lParam)); return 0;
    case WM_TIMER:
        KillTimer(Handle(), wParam);
        wParam == kReturnTimer ? ShowNextBalloon() : OnIconEvent(WM_CONTEXTMENU);
        return 0;
    case WM_QUERYENDSESSION: return TRUE;
    case WM_CLOSE:
    case WM_ENDSESSION: Run(m_onClose); return 0;
    case WM_DESTROY: HideIcon(); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void TrayWindow::OnIconEvent(UINT event) {
    switch (event) {
    case WM_LBUTTONDOWN: SetTimer(Handle(), kSingleClickTimer, 2 * GetDoubleClickTime(), nullptr); break;
    case WM_LBUTTONDBLCLK:
    case WM_CONTEXTMENU:
        KillTimer(Handle(), kSingleClickTimer);
        Run(event == WM_CONTEXTMENU ? m_onMenu : m_onDoubleClick);
        break;
    case NIN_BALLOONUSERCLICK:
    case NIN_BALLOONTIMEOUT:
    case NIN_BALLOONCLOSED:
    case NIN_BALLOONHIDE: EndBalloon(event); break;
    case NIN_DOCKINGCHANGE: Run(m_onDockingChange); break;
    }
}

void TrayWindow::ShowNextBalloon() {
    if (!m_iconShown || m_balloonShown || m_balloons.empty())
        return;
    if (IsUserAway()) {
        SetTimer(Handle(), kReturnTimer, kReturnCheckInterval, nullptr);
        return;
    }
    const BalloonItem& item = m_balloons.front();
    m_data.szInfoTitle = TruncateWithEllipsis(item.title, kLongestBalloonTitle);
    m_data.szInfo = TruncateWithEllipsis(item.text, kLongestBalloonText);
    m_data.uTimeout = item.displayTime;
    m_balloonShown = Notify(NIM_MODIFY, NIF_INFO);
}

void TrayWindow::EndBalloon(UINT event) {
    if (!std::exchange(m_balloonShown, false))
        return;
    const BalloonItem ended = std::move(m_balloons.front());
    m_balloons.pop_front();
    const bool isMissed = event == NIN_BALLOONTIMEOUT && ended.onMissed && !IsDocked();

    if (m_iconShown)
        Notify(NIM_MODIFY, NIF_TIP);
    ShowNextBalloon();
    if (event != NIN_BALLOONHIDE)
        Run(event == NIN_BALLOONUSERCLICK ? ended.onClick : isMissed ? ended.onMissed : ended.onTimeout);
}

bool TrayWindow::Notify(DWORD action, UINT flags) {
    m_data.hWnd = Handle();
    m_data.uFlags = flags;
    return Shell_NotifyIconW(action, &m_data);
}
