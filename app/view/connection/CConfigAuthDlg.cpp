#include "app/view/connection/CConfigAuthDlg.h"

#include "core/dialogs/DialogItems.h"

namespace {

using AuthType = VeskUtil::ConnectionOptions::AuthType;

constexpr int kTransparent = 1139;
constexpr int kLogin = 1144;
constexpr int kPassword = 1145;
constexpr int kTrustAllModules = 1146;
constexpr int kLoginLabel = 1147;
constexpr int kPasswordLabel = 1148;

} // namespace

DialogTemplate CConfigAuthDlg::GetTemplate() const {
    using namespace DialogItems;
    return {
        .caption = L"Параметры авторизации",
        .width = 360,
        .height = 192,
        .items = {CheckBox(kTransparent, L"Использовать прозрачную авторизацию", {14, 16, 330, 20}),
                  Label(kLoginLabel, L"Логин", {16, 48, 60, 24}, SS_CENTERIMAGE), Edit(kLogin, {80, 48, 264, 24}),
                  Label(kPasswordLabel, L"Пароль", {16, 80, 60, 24}, SS_CENTERIMAGE),
                  Edit(kPassword, {80, 80, 264, 24}, ES_PASSWORD),
                  CheckBox(kTrustAllModules, L"Доверять параметры всем модулям Velm", {14, 116, 330, 20}, BS_MULTILINE),
                  Button(IDOK, L"ОК", {160, 152, 88, 24}), Button(IDCANCEL, L"Отмена", {256, 152, 88, 24})},
        .inPixels = true};
}

bool CConfigAuthDlg::OnInitDialog() {
    if (m_values.type != AuthType::Transparent)
        m_values.type = AuthType::Custom;
    SetChecked(kTransparent, m_values.type == AuthType::Transparent);
    SetText(kLogin, m_values.login);
    SetText(kPassword, m_values.password);
    SetChecked(kTrustAllModules, m_values.trustAllModules);
    UpdateEnabledStates();
    return true;
}

void CConfigAuthDlg::OnClicked(int id) {
    if (id == kTransparent)
        UpdateEnabledStates();
}

void CConfigAuthDlg::UpdateEnabledStates() {
    EnableItems({kLoginLabel, kLogin, kPasswordLabel, kPassword, kTrustAllModules}, !IsChecked(kTransparent));
}

void CConfigAuthDlg::OnOK() {
    if (IsChecked(kTransparent))
        m_values = {.type = AuthType::Transparent};
    else
        m_values = {AuthType::Custom, GetText(kLogin), GetText(kPassword), IsChecked(kTrustAllModules)};
    EndDialog(IDOK);
}
