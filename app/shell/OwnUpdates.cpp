#include "app/shell/OwnUpdates.h"

#include "app/shell/RestartForUpdate.h"
#include "app/shell/VeskApp.h"
#include "app/tray/TrayWindow.h"
#include "app/view/OpenFrames.h"
#include "app/view/ProgramTray.h"
#include "app/view/ReleaseLater.h"
#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/text/StringResource.h"
#include "strings/CityFileText.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateClient.h"
#include "update/client/VeskUpdateContext.h"
#include "update/installer/OldClientRemoval.h"
#include "update/settings/OldUpdateConfig.h"
#include "update/settings/UpdateSettings.h"

static constexpr UINT kBalloonTime = 10'000;

OwnUpdates::OwnUpdates(RestartForUpdate& restart) : m_restart(restart) {}

OwnUpdates::~OwnUpdates() = default;

void OwnUpdates::StartOldClientRemoval() {
    UpdateUtil::RegistryHelper::ApplyOldConfigOnce();
    // Its end gives the loop a turn, in which the commands become enabled.
    if (OldClientRemoval::IsNeeded())
        m_oldClientRemoval = std::make_shared<OldClientRemoval>(
            [uiThread = GetCurrentThreadId()] { PostThreadMessageW(uiThread, WM_NULL, 0, 0); });
}

bool OwnUpdates::IsUpdateThreadRunning() const {
    return m_oldClientRemoval && m_oldClientRemoval->IsRunning();
}

std::shared_ptr<VeskUpdateClient> OwnUpdates::MakeClient() const {
    return std::make_shared<VeskUpdateClient>([this](bool isWanted) { m_restart.Offer(isWanted); });
}

void OwnUpdates::CreateUpdateClient() try { m_client = MakeClient(); } catch (const tstd::umsgexception&) {
    VeskLog::Log<VeskLog::ERROR>(L"StartUp") << "Initialization of update client was failed.";
}

VeskUpdateContext* OwnUpdates::GetUpdateContext() const {
    return m_client ? m_client->GetContext() : nullptr;
}

void OwnUpdates::RunUpdateClientAction(bool showCentre) {
    if (!m_client)
        m_client = MakeClient();
    if (showCentre)
        m_client->ShowUpdateCentre();
    else
        m_client->StartBackgroundChecks();
}

void OwnUpdates::RequestUpdateCentre() {
    PostThreadMessageW(GetCurrentThreadId(), VeskUpdateClient::kShowUpdateCentre, 0, 0);
}

void OwnUpdates::RequestNewAttempt() {
    PostThreadMessageW(GetCurrentThreadId(), VeskUpdateClient::kTryUpdatesAgain, 0, 0);
}

void OwnUpdates::OnThreadMessage(UINT message) try {
    if (message == VeskUpdateClient::kShutDownUpdates)
        ReleaseLater({this, [](OwnUpdates* updates) { // a dialog of the closed centre may still be running
                          if (updates->m_client && !updates->m_client->IsUpdateFrameVisible())
                              updates->m_client->Shutdown();
                      }});
    else if (message == VeskUpdateClient::kQuitWithoutFrames) // unless somebody has opened a window meanwhile
        OpenFrames::Instance().EndUpdating();
    else if (message == VeskUpdateClient::kShowUpdateCentre && m_client)
        RunUpdateClientAction(/*showCentre*/ true);
    else if (message == VeskUpdateClient::kTryUpdatesAgain && m_client)
        m_client->TryAgain();
} catch (const tstd::umsgexception&) {
    // The client has logged why the centre doesn't open.
}

bool OwnUpdates::ShutDown() {
    const bool hadClient = HasUpdateClient();
    if (hadClient) {
        m_client->Shutdown();
        m_restart.Stop();
        // The first city has been installed.
        if (OpenFrames::Instance().IsRunningWithoutCityData() && m_client->WasPackageInstalled())
            m_restart.SetAgreed();
        m_client.reset();
    }
    m_oldClientRemoval.reset();
    return hadClient;
}

bool IsInstallingOwnUpdates() {
    const VeskUpdateContext* context = VeskApp::Instance().GetUpdates().GetUpdateContext();
    if (!context)
        return false;
    const UpdateRun::State state = context->GetRun().GetState();
    return state == UpdateRun::State::Installing || state == UpdateRun::State::Asking; // perhaps by hand
}

void TellOfNewIssue(const std::wstring& city, std::function<void()> onClick) {
    TrayWindow* tray = ProgramTray::Instance().GetTrayWindow();
    if (tray && UpdateUtil::RegistryHelper::IsNotificationWanted())
        tray->ShowBalloon({city, LoadStringResource(CityFileText::kNewIssue), std::move(onClick), {}, kBalloonTime});
}
