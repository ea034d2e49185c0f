#pragma once

#include "api/util/ClientIdentity.h"
#include "app/connection/ConnectionOptions.h"
#include "core/dialogs/ModalDialog.h"

/// Tells who needs the proxy's login and password and why, and on OK stores what the user has entered.
class CProxyNeedAuthDlg final : public ModalDialog {
public:
    CProxyNeedAuthDlg(VeskUtil::ConnectionOptions options, ClientIdentityPtr client, std::wstring reason)
        : m_options(std::move(options)), m_client(std::move(client)), m_reason(std::move(reason)) {}

    /// It has no owner, and is modal to all windows of the program.
    INT_PTR DoModal() override;

private:
    DialogTemplate GetTemplate() const override;
    bool OnInitDialog() override;
    void OnOK() override;

    /// The dialog grows or shrinks with it.
    void ShowMessage(const std::wstring& message);

    VeskUtil::ConnectionOptions m_options;
    ClientIdentityPtr m_client;
    std::wstring m_reason;
};
