#pragma once

#include "app/view/connection/CConfigAuthDlg.h"

/// Edits the proxy settings, and stores them on OK. DoModal throws when they cannot be written.
class CConnectionOptionsDlg final : public ModalDialog {
public:
    explicit CConnectionOptionsDlg(VeskUtil::ConnectionOptions options, HWND owner = nullptr)
        : ModalDialog(owner), m_options(std::move(options)) {}
    ~CConnectionOptionsDlg() override;

    /// After OK: whether the settings differ from those that it showed at first.
    bool IsChanged() const { return m_changed; }

private:
    using ProxySettings = VeskUtil::ConnectionOptions::ProxySettings;

    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;

    void MakeHeadingsBold();
    void UpdateEnabledStates();
    ProxySettings ReadControls() const;
    bool AcceptsServer(const ProxySettings& settings) const;

    VeskUtil::ConnectionOptions m_options;
    ProxySettings m_initial;
    bool m_changed = false;
    HFONT m_boldFont = nullptr;
    std::unique_ptr<CConfigAuthDlg> m_authDialog;
};
