#pragma once

#include "core/dialogs/CImageHyperLink.h"
#include "ui/frame/dialogs/VeskModelessDialogBase.h"
#include "update/centre/lists/MainPackagesList.h"
#include "update/centre/pages/IconButtonStrip.h"
#include "update/engine/Connection.h"
#include "update/engine/InfoFilesSnapshot.h"

#include <set>

class VeskUpdateMainView;

/// The page on which the user chooses packages and has them installed.
class VeskUpdateMainDlg final : public VeskModelessDialogBase, private PackagesHTMLView::IListener {
public:
    /// Both outlive the dialog. Throws when the window cannot be made.
    VeskUpdateMainDlg(VeskUpdateMainView& view, VeskUpdateContext& context);
    ~VeskUpdateMainDlg() override;

    /// The view calls it each time it turns to this page: the updates are chosen again.
    void ShowPage();
    const RECT& GetInitialRect() const { return m_initialRect; }

private:
    using Names = std::set<std::string>;

    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override {}
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    void OnLinkClicked(const std::wstring&) override {}
    void OnButtonClicked(const std::wstring& elementId) override;

    void ConnectSignals();
    void OnCatalogueState(UpdateUtil::SynchronizeType state);
    void OnPackagesChanged();
    void OnListRendered();

    void ShowConnection(UpdateUtil::SynchronizeType state);
    std::wstring DescribeConnection(UpdateUtil::SynchronizeType state) const;
    void AskRealSizes(const Names& fullNames);
    void OnRealSizes(const MainPackagesList::RealSizes& sizes);
    void StopAwaitingSizes();
    void ShowPackages();
    void UpdateHint() const;

    void SelectUpdates();
    void ResetSelection();
    void UpdateCheckBoxes(const Names& fullNames);
    void UpdateInstallButton() const;
    void UpdateSummary(const Names& selected) const;
    const UpdateServerLib::V3::PackageInfo* FindOffered(const std::string& fullName) const;

    void PlaceControls();
    void FitList();
    void PaintBackground(HDC dc) const;
    void OnStripButton(int id);

    VeskUpdateMainView& m_view;
    VeskUpdateContext& m_context;
    std::shared_ptr<const UpdateUtil::InfoFilesSnapshot> m_snapshot = std::make_shared<UpdateUtil::InfoFilesSnapshot>();
    std::shared_ptr<fipWinImage> m_logo;
    IconButtonStrip m_strip;
    VeskUtil::CImageHyperLink m_retryLink;
    VeskUtil::CImageHyperLink m_openFileLink; ///< While there is no city.
    std::unique_ptr<MainPackagesList> m_list;
    RECT m_initialRect{};
    int m_height = 0;
    bool m_defaultsApplied = false;
    bool m_sizeQueryPending = false;
    /// An answer that outlives the dialog finds it gone.
    std::shared_ptr<VeskUpdateMainDlg> m_lifetime{this, [](VeskUpdateMainDlg*) {}};
    std::vector<UpdateUtil::Connection> m_connections;
};
