#pragma once

#include "plugins/layers/forms/Form.h"

namespace LumoLayer {

/// Asks for the proxy's login.
class TProxyForm : public Form {
public:
    /// Shows the two texts, and replaces them by what the user has entered. False when he cancels.
    bool Ask(HWND owner, std::wstring& user, std::wstring& password);

    /// The state of the check box "Запомнить", before and after.
    bool Remember = true;

private:
    INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCommand(int id, int event) override;

    std::wstring m_user;
    std::wstring m_password;
};

} // namespace LumoLayer
