#pragma once

#include "platform/windows/WindowObject.h"
#include "update/client/VeskUpdateClient.h"

#include <memory>

class VeskUpdateDownloadDlg;
class VeskUpdateFrame;
class VeskUpdateMainDlg;

/// The update centre's content: the list of packages, or the download that runs.
class VeskUpdateMainView final : public WindowObject {
public:
    enum class Page { Main, Download };

    VeskUpdateMainView(VeskUpdateContext& context, VeskUpdateFrame& frame, UpdateCentreActions actions);
    ~VeskUpdateMainView() override;

    bool CreateIn(HWND frame);

    /// Leaving the download page stops the work. With `activate`, the frame comes to the foreground.
    void SwitchPage(Page page, bool activate);
    bool IsShowingPage() const;
    bool IsMainDialogVisible() const;

    // For the pages

    VeskUpdateContext& GetContext() const { return m_context; }
    VeskUpdateFrame& GetFrame() const { return m_frame; }
    /// Goes to the download page once the work has started.
    void InstallPackages(std::shared_ptr<const UpdateUtil::IPackageDownloader::RealSizeMap> sizes);
    bool RetryInstall();
    void ShowMainPage() { SwitchPage(Page::Main, true); }
    void RefreshCatalogue();
    void ShowSettingsDialog();

    /// False while the download page is shown: closing the frame only leads back to the list, if it may.
    bool CanClose();

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    VeskUpdateContext& m_context;
    VeskUpdateFrame& m_frame;
    UpdateCentreActions m_actions;
    std::unique_ptr<VeskUpdateMainDlg> m_mainDialog;
    std::unique_ptr<VeskUpdateDownloadDlg> m_downloadDialog;
};
