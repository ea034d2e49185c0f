#include "tray/UpdateNotificationManager.h"

#include "app/tray/TrayWindow.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilStrings.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;

namespace {

enum Icon : int { kNoUpdates = 317, kChecking = 323, kUpdatesAvailable = 324, kCheckFailed = 326 };

constexpr UINT kBalloonTime = 10'000;

Icon IconOf(SynchronizeType state, unsigned availableCount) {
    switch (state) {
    case SynchronizeWithServer: return kChecking;
    case SynchronizeFail: return kCheckFailed;
    default: return availableCount > 0 ? kUpdatesAvailable : kNoUpdates;
    }
}

} // namespace

UpdateNotificationManager::UpdateNotificationManager(IPackagesInfoStorage& catalogue, TrayWindow& tray,
                                                     std::function<void()> showUpdates)
    : m_catalogue(catalogue), m_tray(tray), m_showUpdates(std::move(showUpdates)) {
    IPackagesInfoStorageSignaller& signaller = catalogue.GetSignaller();
    m_connections.push_back(signaller.ConnectPackagesListChanged([this] { Refresh(); }));
    m_connections.push_back(signaller.ConnectNewPackagesAvailable([this] { ShowUpdatesBalloon(); }));
    m_connections.push_back(signaller.ConnectSynchronizeStateChanged([this](SynchronizeType) { Refresh(); }));
    UpdateTooltip();
    UpdateTrayIcon();
}

void UpdateNotificationManager::Refresh() {
    m_availableCount = static_cast<unsigned>(m_catalogue.GetSnapshot()->GetUpdates()->size());
    if (m_availableCount == 0)
        m_tray.DropWaitingOffer();
    UpdateTrayIcon();
    UpdateTooltip();
}

void UpdateNotificationManager::UpdateTrayIcon() {
    const Icon icon = IconOf(m_catalogue.GetSynchronizeState(), m_availableCount);
    m_tray.SetIcon(nullptr, icon);
    if (icon == kUpdatesAvailable)
        m_tray.ShowIcon();
    else
        m_tray.HideIcon();
}

void UpdateNotificationManager::HideTrayIcon() {
    m_tray.HideIcon();
}

void UpdateNotificationManager::UpdateTooltip() {
    const SynchronizeType state = m_catalogue.GetSynchronizeState();
    const bool isSettled = state != SynchronizeWithServer && state != SynchronizeFail;
    m_tray.SetTooltip(isSettled ? GetUpdatesAvailableTooltip(m_availableCount) : GetSyncStateTooltip(state));
}

void UpdateNotificationManager::ShowUpdatesBalloon() {
    if (!m_balloonsEnabled || !RegistryHelper::IsNotificationWanted())
        return;
    std::wstring title, text;
    if (BuildUpdatesBalloonText(m_catalogue.GetSnapshot()->GetUpdates(), title, text) && !title.empty() &&
        !text.empty())
        m_tray.ShowBalloon({title, text, [this] { OnBalloonClick(); }, [this] { OnBalloonTimeout(); }, kBalloonTime,
                            RegistryHelper::SetMissedNoticeTimeNow, /*isOffer*/ true});
}

void UpdateNotificationManager::TellOfLastUpdate(std::function<void()> tryAgain) {
    const std::wstring text = RegistryHelper::GetUntoldEnd();
    if (text.empty() || !RegistryHelper::IsNoticeDue(RegistryHelper::GetMissedEndTime()) ||
        !RegistryHelper::IsNotificationWanted())
        return;
    const auto forget = [] { RegistryHelper::StoreUntoldEnd({}); };
    const auto onClick = [forget, tryAgain = std::move(tryAgain)] {
        forget();
        tryAgain();
    };
    m_tray.ShowBalloon(
        {GetBalloonTitleText(), text, onClick, forget, kBalloonTime, RegistryHelper::SetMissedEndTimeNow});
}

void UpdateNotificationManager::OnBalloonClick() {
    if (m_showUpdates)
        m_showUpdates();
    m_catalogue.MarkPackagesReported();
}

void UpdateNotificationManager::OnBalloonTimeout() {
    m_catalogue.MarkPackagesReported();
}
