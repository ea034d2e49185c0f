#include "plugins/layers/options/TProxyForm.h"

#include "platform/windows/EditControl.h"

namespace LumoLayer {
namespace {

enum Control { BtnOK = IDOK, BtnCancel = IDCANCEL, edUser = 10, edPass, CheckBox1 };

const DialogTemplate& Layout() {
    constexpr DWORD kField = WS_TABSTOP | WS_BORDER;
    static const DialogTemplate layout{
        .caption = L"Авторизация на Proxy",
        .width = 261,
        .height = 129,
        .items = {{WC_STATIC, L"Пользователь:", 0, SS_CENTERIMAGE, 12, 12, 92, 24},
                  {WC_EDIT, L"", edUser, kField, 108, 12, 141, 24},
                  {WC_STATIC, L"Пароль:", 0, SS_CENTERIMAGE, 12, 44, 92, 24},
                  {WC_EDIT, L"", edPass, kField | ES_PASSWORD, 108, 44, 141, 24},
                  {WC_BUTTON, L"Запомнить", CheckBox1, WS_TABSTOP | BS_AUTOCHECKBOX, 10, 95, 96, 20},
                  {WC_BUTTON, L"ОК", BtnOK, WS_TABSTOP | BS_DEFPUSHBUTTON, 108, 93, 66, 24},
                  {WC_BUTTON, L"Отмена", BtnCancel, WS_TABSTOP, 182, 93, 67, 24}},
        .inPixels = true};
    return layout;
}

} // namespace

bool TProxyForm::Ask(HWND owner, std::wstring& user, std::wstring& password) {
    m_user = user;
    m_password = password;
    if (ShowModal(Layout(), owner) != BtnOK)
        return false;
    user = m_user;
    password = m_password;
    return true;
}

INT_PTR TProxyForm::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetText(edUser, m_user);
        SetText(edPass, m_password);
        Check(CheckBox1, Remember);
    }
    return Form::OnMessage(message, wParam, lParam);
}

void TProxyForm::OnCommand(int id, int event) {
    if (event != BN_CLICKED || (id != BtnOK && id != BtnCancel))
        return;
    m_user = Text(edUser);
    m_password = Text(edPass);
    Remember = IsChecked(CheckBox1);
    Close(id);
}

} // namespace LumoLayer
