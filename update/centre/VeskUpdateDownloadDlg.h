#pragma once

#include "ui/frame/dialogs/VeskModelessDialogBase.h"

class VeskUpdateContext;
class VeskUpdateMainView;

/// The page that shows how the download and the installation of packages go on, and offers ways out when one fails. It
/// starts nothing itself.
class VeskUpdateDownloadDlg final : public VeskModelessDialogBase {
public:
    /// Both outlive the dialog. Throws when the window cannot be made.
    VeskUpdateDownloadDlg(VeskUpdateMainView& view, VeskUpdateContext& context);
    ~VeskUpdateDownloadDlg() override;

    const RECT& GetInitialRect() const { return m_initialRect; }

    /// False while a package is being installed.
    bool CanStop() const;

    /// Once the page is shown.
    void PlaceListAndRefresh();

private:
    bool OnInitDialog() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;

    VeskUpdateMainView& m_view;
    VeskUpdateContext& m_context;
    RECT m_initialRect{};
};
