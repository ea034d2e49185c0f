#include "update/client/TrayNotificationManager.h"

#include "app/tray/TrayWindow.h"
#include "app/view/ProgramIcon.h"
#include "app/view/ProgramTray.h"
#include "core/text/StringResource.h"
#include "strings/UpdateText.h"
#include "update/client/ProxyLogin.h"
#include "update/client/RunEnd.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackageDownloader.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/engine/UpdateUtilStrings.h"
#include "update/settings/Schedule.h"
#include "update/settings/UpdateSettings.h"

using namespace UpdateUtil;

namespace {

constexpr int kCheckingIcon = 50701;
constexpr int kAvailableIcon = 50702;
constexpr int kFailedIcon = 50703;

constexpr UINT kBalloonTime = 10'000;

} // namespace

TrayNotificationManager::TrayNotificationManager(VeskUpdateContext& context, std::function<bool()> isUserLooking,
                                                 TrayNotificationActions actions)
    : m_context(context), m_isUserLooking(std::move(isUserLooking)), m_actions(std::move(actions)) {
    IPackagesInfoStorageSignaller& catalogue = context.GetEngine().GetPackagesCatalog()->GetSignaller();
    m_connections.push_back(catalogue.ConnectPackagesListChanged([this] { ShowSynchronizeState(); }));
    m_connections.push_back(catalogue.ConnectNewPackagesAvailable([this] { OnNewPackages(); }));
    m_connections.push_back(catalogue.ConnectSynchronizeStateChanged([this](auto) { ShowSynchronizeState(); }));

    IPackageDownloaderSignaller& downloader = context.GetEngine().GetPackageDownloader()->GetSignaller();
    m_connections.push_back(downloader.ConnectPackageDownloadStarted([](const auto&) {
        Show({kCheckingIcon, LoadStringResource(UpdateText::kDownloading)});
    }));
}

TrayNotificationManager::~TrayNotificationManager() {
    Show({kProgramIcon, {}});
}

void TrayNotificationManager::ShowSynchronizeState() {
    Show(LookOf(m_context.GetEngine().GetPackagesCatalog()->GetSynchronizeState()));
    MarkPackagesSeen();
}

/// While the catalogue is being brought up to date, the centre doesn't list them yet.
void TrayNotificationManager::MarkPackagesSeen() const {
    IPackagesInfoStorage& catalogue = *m_context.GetEngine().GetPackagesCatalog();
    if (m_isUserLooking() && catalogue.GetSynchronizeState() == SynchronizeOk)
        catalogue.MarkPackagesReported();
}

TrayNotificationManager::Look TrayNotificationManager::LookOf(SynchronizeType state) const {
    if (state != SynchronizeOk)
        return {state == SynchronizeFail ? kFailedIcon : kCheckingIcon, GetSyncStateTooltip(state)};
    const std::size_t count = m_context.GetEngine().GetPackagesCatalog()->GetSnapshot()->GetUpdates()->size();
    return {count > 0 ? kAvailableIcon : kProgramIcon, GetUpdatesAvailableTooltip(static_cast<unsigned>(count))};
}

void TrayNotificationManager::Show(const Look& look) {
    if (TrayWindow* tray = ProgramTray::Instance().GetTrayWindow()) {
        tray->SetIcon(nullptr, look.icon);
        tray->SetTooltip(look.tooltip);
    }
}

void TrayNotificationManager::OnNewPackages() {
    // Those that come by themselves the user hears of when they are there.
    if (m_context.IsBusy() || RegistryHelper::IsAutoInstallDue())
        return;
    std::wstring title, text;
    if (BuildUpdatesBalloonText(m_context.GetEngine().GetPackagesCatalog()->GetSnapshot()->GetUpdates(), title, text))
        ShowBalloon(title, text, m_actions.newUpdates, /*isOffer*/ true);
}

void TrayNotificationManager::OnCentreOpened() const {
    if (TrayWindow* tray = ProgramTray::Instance().GetTrayWindow())
        tray->DropWaitingOffer();
    MarkPackagesSeen();
}

void TrayNotificationManager::TellOfEnd(const RunEnd& end) {
    ShowSynchronizeState();
    TrayNotificationActions::Answers answers = m_actions.ended;
    if (const std::vector<std::string> leftOut = end.GetLeftOut(); !leftOut.empty())
        answers.onClick = std::bind_front(m_actions.tryAgain, leftOut);
    if (end.needsRestart) {
        answers.onClick = std::bind_front(m_actions.offerRestart, /*isWanted*/ true);
        m_actions.offerRestart(/*isWanted*/ m_isUserLooking());
    }
    // Of a login that the proxy wants, the user has heard already.
    const bool isTold = !end.HasNews() && m_context.GetProxyLogin().IsQuestionOpen();
    const std::wstring text = isTold ? std::wstring() : end.GetText();
    if (text.empty() || !ShowBalloon(GetBalloonTitleText(), text, answers))
        answers.onTimeout();
    LeaveToNotifier(end);
}

void TrayNotificationManager::LeaveToNotifier(RunEnd end) {
    const bool isUntold = !ProgramTray::Instance().GetTrayWindow() && !end.isStopped && !end.GetLeftOut().empty();
    end.needsRestart = false; // by then another process runs
    RegistryHelper::StoreUntoldEnd(isUntold ? end.GetText() : std::wstring());
}

void TrayNotificationManager::TellOfQuestion() {
    ShowSynchronizeState();
    ShowBalloon(GetBalloonTitleText(), LoadStringResource(UpdateText::kAsks), m_actions.question);
}

void TrayNotificationManager::TellOfProxyLogin() const {
    ShowBalloon(GetBalloonTitleText(), LoadStringResource(UpdateText::kNeedsProxyLogin), m_actions.proxyLogin);
}

std::function<void()> TrayNotificationManager::WhileOwned(std::function<void()> action) const {
    return [owner = m_actions.owner, action = std::move(action)] {
        if (!owner.expired())
            action();
    };
}

bool TrayNotificationManager::ShowBalloon(const std::wstring& title, const std::wstring& text,
                                          const TrayNotificationActions::Answers& answers, bool isOffer) const {
    TrayWindow* tray = ProgramTray::Instance().GetTrayWindow();
    if (!tray || m_isUserLooking() || !RegistryHelper::IsNotificationWanted())
        return false;
    tray->ShowBalloon({title, text, WhileOwned(answers.onClick), WhileOwned(answers.onTimeout), kBalloonTime,
                       isOffer ? RegistryHelper::SetMissedNoticeTimeNow : TrayWindow::Action(), isOffer});
    return true;
}
