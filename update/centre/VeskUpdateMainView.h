#pragma once

#include "platform/windows/WindowObject.h"
#include "update/client/VeskUpdateClient.h"
#include "update/engine/Connection.h"

#include <memory>

class VeskModelessDialogBase;
class VeskUpdateDownloadDlg;
class VeskUpdateFrame;
class VeskUpdateMainDlg;

/// The update centre's content: the list of packages, or the download that runs. It gives the frame the size of the
/// page that it shows.
class VeskUpdateMainView final : public WindowObject {
public:
    enum class Page { Main, Download };

    VeskUpdateMainView(VeskUpdateContext& context, VeskUpdateFrame& frame, UpdateCentreActions actions);
    ~VeskUpdateMainView() override;

    /// Nothing is shown before the first SwitchPage.
    bool CreateIn(HWND frame);

    /// Leaving the download page stops the work, and deletes that page: it calls this, and what leads here, as the last
    /// thing it does. With `activate`, the frame comes to the foreground.
    void SwitchPage(Page page, bool activate);
    bool IsShowingPage() const { return m_currentPage != nullptr; }
    bool IsMainDialogVisible() const;

    // For the pages

    /// Goes to the download page once the work has started.
    void InstallPackages(std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap> sizes);
    bool RetryInstall();
    void ShowMainPage() { SwitchPage(Page::Main, true); }
    void RefreshCatalogue();
    void ShowSettingsDialog();
    /// Whether the user may close the frame.
    void EnableClose(bool enable);

    /// False while the download page is shown, unless an automatic update goes on without it: closing the frame only
    /// leads back to the list, if it may.
    bool CanClose();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnRunDone();

    void MakeDownloadPage();
    void LeaveDownloadPage();
    void ShowPage(VeskModelessDialogBase& page, const RECT& rect, bool activate);
    void PlacePage() const;

    VeskUpdateContext& m_context;
    VeskUpdateFrame& m_frame;
    UpdateCentreActions m_actions;
    std::unique_ptr<VeskUpdateMainDlg> m_mainDialog;
    std::unique_ptr<VeskUpdateDownloadDlg> m_downloadDialog;
    /// One of the two, or null.
    VeskModelessDialogBase* m_currentPage = nullptr;
    UpdateUtil::Connection m_runEnded;
};
