#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"
#include "update/client/PackageStatesTracker.h"
#include "update/engine/threads/Thread.h"

class DownloadPackagesList;
class VeskUpdateContext;
class VeskUpdateMainView;

/// The page that shows how the download and the installation of packages go on, and offers ways out when one fails. It
/// starts nothing itself.
class VeskUpdateDownloadDlg final : public VeskModelessDialogBase {
public:
    /// Both outlive the dialog. Throws when the window cannot be made.
    VeskUpdateDownloadDlg(VeskUpdateMainView& view, VeskUpdateContext& context);
    /// Waits for a manual installation.
    ~VeskUpdateDownloadDlg() override;

    const RECT& GetInitialRect() const { return m_initialRect; }

    /// False while a package is being installed.
    bool CanStop() const;

    /// Once the page is shown.
    void PlaceListAndRefresh();

private:
    enum class Mode { Normal, InstallError, ProcessingError, ManualInstall };

    bool OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void ConnectSignals();
    void ShowWaiting();
    void OnDownloadProgress(const UpdateServerLib::V3::PackageInfo& file, std::uint32_t bytes);
    void OnInstallationStarted();
    void RefreshStates(bool showError);
    /// False when no package is being worked on, nor has failed if that is asked for.
    bool ShowState(bool showError);

    void ShowPackageProgress(const UpdateServerLib::V3::PackageInfo& package, std::optional<std::uint32_t> bytes);
    void ShowPackageError(const PackageStatesTracker::PackageCurrentState& row);
    void SetStatusText(const std::wstring& text);
    void FlushStatusText();
    void SetMode(Mode mode);
    void ShowLine(std::initializer_list<int> controls) const;
    void ShowItem(int id, bool shown) const { ShowWindow(GetDlgItem(Handle(), id), shown ? SW_SHOWNA : SW_HIDE); }
    void EnableStop(bool enabled) const;

    void Retry();
    void InstallManually();
    void OnManualInstallDone(bool installed);
    /// Takes the shown package out of the run first.
    bool GoOnWithoutPackage();
    /// False when nothing is left to do.
    bool GoOn();

    VeskUpdateMainView& m_view;
    VeskUpdateContext& m_context;
    RECT m_initialRect{};
    Mode m_mode = Mode::Normal;
    std::string m_package; ///< The full name of the one that the page speaks of.
    std::wstring m_statusText;
    DWORD m_lastStatusUpdate = 0;
    bool m_isFlushPending = false;
    VeskUtil::CImageHyperLink m_manualLink;
    VeskUtil::CImageHyperLink m_cancelLink;
    VeskUtil::CImageHyperLink m_continueLink;
    std::unique_ptr<DownloadPackagesList> m_list;
    std::unique_ptr<UpdateUtil::Thread> m_manualInstall;
    std::vector<UpdateUtil::Connection> m_connections;
};
