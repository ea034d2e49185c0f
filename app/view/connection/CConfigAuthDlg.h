#pragma once

#include "app/connection/ConnectionOptions.h"
#include "core/dialogs/ModalDialog.h"

/// How to log in at the proxy. It stores nothing: the connection dialog reads its values.
class CConfigAuthDlg final : public ModalDialog {
public:
    struct Values {
        VeskUtil::ConnectionOptions::AuthType type{};
        std::wstring login;
        std::wstring password;
        bool trustAllModules = false;
    };

    CConfigAuthDlg(Values values, HWND owner) : ModalDialog(owner), m_values(std::move(values)) {}

    /// As of the last OK, else as they were given.
    const Values& GetValues() const { return m_values; }

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnClicked(int id) override;
    void OnOK() override;

    void UpdateEnabledStates();

    Values m_values;
};
