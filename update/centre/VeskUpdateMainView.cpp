#include "update/centre/VeskUpdateMainView.h"

#include "app/view/ProgramTray.h"
#include "core/drawing/WindowPainting.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/Input.h"
#include "update/centre/VeskUpdateDownloadDlg.h"
#include "update/centre/VeskUpdateFrame.h"
#include "update/centre/VeskUpdateSettingsDlg.h"
#include "update/centre/pages/VeskUpdateMainDlg.h"
#include "update/client/ProxyLogin.h"
#include "update/client/UpdateRun.h"
#include "update/client/VeskUpdateContext.h"
#include "update/engine/IPackagesInfoStorage.h"
#include "update/engine/UpdateUtilContext.h"
#include "update/settings/NotifierAutostart.h"
#include "update/settings/UpdateSettings.h"

namespace Settings = UpdateUtil::RegistryHelper;

namespace {

void LoadSettings(VeskUpdateSettingsDlg& dialog) {
    dialog.SetUseAlternativeServers(!Settings::GetUseDefaultServers());
    dialog.SetCustomServers(Settings::GetServerList(/*customOnly*/ true));
    dialog.SetUpdateMode({.autoInstall = Settings::GetAutoInstall(),
                          .autoCheck = Settings::GetAutoCheck(),
                          .showNotifications = Settings::GetShowNotifications()});
    dialog.SetPeriod(Settings::GetUpdatePeriod());
}

void StoreSettings(const VeskUpdateSettingsDlg& dialog) {
    Settings::WriteCustomServers(dialog.GetCustomServers());
    Settings::SetUseDefaultServers(!dialog.UsesCustomServers());
    const VeskUpdateSettingsDlg::UpdateMode mode = dialog.GetUpdateMode();
    Settings::SetAutoCheck(mode.autoCheck);
    Settings::SetAutoInstall(mode.autoInstall);
    Settings::RegisterTrayNotifierAutostart(mode.autoInstall || mode.autoCheck);
    Settings::SetShowNotifications(mode.showNotifications);
    Settings::SetUpdatePeriod(dialog.GetPeriod());
}

} // namespace

VeskUpdateMainView::VeskUpdateMainView(VeskUpdateContext& context, VeskUpdateFrame& frame, UpdateCentreActions actions)
    : m_context(context), m_frame(frame), m_actions(std::move(actions)),
      m_runEnded(context.GetRun().ConnectEnded([this](const RunEnd& end) {
          if (!end.isStopped) // or else the page has changed already
              OnRunDone();
      })) {}

VeskUpdateMainView::~VeskUpdateMainView() = default;

bool VeskUpdateMainView::CreateIn(HWND frame) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, .parent = frame}))
        return false;
    m_mainDialog = std::make_unique<VeskUpdateMainDlg>(*this, m_context);
    const RECT& page = m_mainDialog->GetInitialRect();
    m_frame.FitToContent({Width(page), Height(page)});
    return true;
}

LRESULT VeskUpdateMainView::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_SETFOCUS && m_currentPage) {
        SetFocus(m_currentPage->Handle());
        return 0;
    }
    if (message == WM_SIZE)
        PlacePage();
    if (message == WM_DESTROY)
        m_runEnded.disconnect();
    return WindowObject::OnMessage(message, wParam, lParam);
}

bool VeskUpdateMainView::IsMainDialogVisible() const {
    return m_mainDialog && IsWindowVisible(m_mainDialog->Handle());
}

void VeskUpdateMainView::SwitchPage(Page page, bool activate) {
    if (page == Page::Main) {
        LeaveDownloadPage();
        ProgramTray::Instance().CreateTrayWindow();
        m_context.GetEngine().GetPackagesCatalog()->Refresh();
        m_mainDialog->ShowPage();
        return ShowPage(*m_mainDialog, m_mainDialog->GetInitialRect(), activate);
    }
    MakeDownloadPage();
    ShowPage(*m_downloadDialog, m_downloadDialog->GetInitialRect(), activate);
}

/// Nobody could stop a download that has no page, so the frame goes, which ends it.
void VeskUpdateMainView::MakeDownloadPage() try {
    if (!m_downloadDialog)
        m_downloadDialog = std::make_unique<VeskUpdateDownloadDlg>(*this, m_context);
} catch (const std::exception&) {
    m_frame.Destroy();
    throw;
}

void VeskUpdateMainView::LeaveDownloadPage() {
    if (!m_downloadDialog)
        return;
    if (m_actions.stop)
        m_actions.stop();
    m_currentPage = nullptr;
    m_downloadDialog.reset();
    EnableClose(true);
}

void VeskUpdateMainView::ShowPage(VeskModelessDialogBase& page, const RECT& rect, bool activate) {
    const bool changed = m_currentPage != &page;
    if (changed && m_currentPage)
        ShowWindow(m_currentPage->Handle(), SW_HIDE);
    m_currentPage = &page;
    ShowWindow(page.Handle(), SW_SHOW);
    m_frame.FitToContent({Width(rect), Height(rect)});
    PlacePage();
    if (changed && m_downloadDialog)
        m_downloadDialog->PlaceListAndRefresh();
    if (!activate)
        return;

    ShowWindow(m_frame.Handle(), SW_SHOWNORMAL);
    if (changed)
        SetFocus(page.Handle());
    SetForegroundWindow(m_frame.Handle());
}

void VeskUpdateMainView::PlacePage() const {
    if (m_currentPage)
        MoveWindowTo(m_currentPage->Handle(), ClientRectOf(Handle()));
}

void VeskUpdateMainView::OnRunDone() {
    if (!Handle())
        return;
    // Out of the user's way: who has minimised the frame finds it again by opening the update centre.
    if (IsIconic(m_frame.Handle()) && m_downloadDialog)
        ShowWindow(m_frame.Handle(), SW_HIDE);
    // Who works in another window keeps the keyboard.
    SwitchPage(Page::Main, GetForegroundWindow() == m_frame.Handle());
}

bool VeskUpdateMainView::CanClose() {
    if (!m_downloadDialog || m_currentPage != m_downloadDialog.get() ||
        (m_actions.runsByItself && m_actions.runsByItself()))
        return true;
    if (m_downloadDialog->CanStop())
        ShowMainPage();
    return false;
}

void VeskUpdateMainView::EnableClose(bool enable) {
    m_frame.EnableClose(enable);
}

// The pages' commands

void VeskUpdateMainView::InstallPackages(std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap> sizes) {
    if (m_actions.installPackages && m_actions.installPackages(std::move(sizes)))
        SwitchPage(Page::Download, true);
}

bool VeskUpdateMainView::RetryInstall() {
    return m_actions.resumeInstall && m_actions.resumeInstall();
}

void VeskUpdateMainView::RefreshCatalogue() {
    m_context.GetProxyLogin().AllowQuestion();
    m_context.GetEngine().GetPackagesCatalog()->Synchronize(/*force*/ true);
}

void VeskUpdateMainView::ShowSettingsDialog() {
    VeskUpdateSettingsDlg dialog(m_context, Handle());
    LoadSettings(dialog);
    const bool confirmed = dialog.DoModal() == IDOK;
    // The end of the session closes both.
    if (!Handle())
        return;

    if (confirmed && dialog.IsChanged())
        StoreSettings(dialog);
    if (dialog.IsConnectionChanged() || (confirmed && dialog.AreServersChanged())) {
        m_context.GetEngine().ResetCurrentServer();
        RefreshCatalogue();
    }
}
