#include "app/view/connection/CConnectionOptionsDlg.h"

#include "app/connection/ServerAddress.h"
#include "core/dialogs/DialogItems.h"
#include "core/system/SystemHelpers.h"
#include "core/text/Conversion.h"
#include "platform/drawing/Text.h"
#include "platform/net/SystemProxy.h"
#include "platform/windows/Input.h"
#include "strings/EngineText.h"
#include "strings/OptionsText.h"

namespace {

using AuthType = VeskUtil::ConnectionOptions::AuthType;
using ProxyMode = VeskUtil::ConnectionOptions::ProxyMode;

constexpr int kNoProxy = 1070;
constexpr int kSystemProxy = 1071;
constexpr int kCustomProxy = 1072;
constexpr int kAddress = 1137;
constexpr int kPort = 1138;
constexpr int kNeedsAuth = 1139;
constexpr int kConfigureAuth = 1140;
constexpr int kProxyHeading = 1142;
constexpr int kAuthHeading = 1143;
constexpr int kAddressLabel = 1149;
constexpr int kPortLabel = 1150;

int RadioOf(ProxyMode mode) {
    return mode == ProxyMode::System ? kSystemProxy : mode == ProxyMode::Custom ? kCustomProxy : kNoProxy;
}

} // namespace

CConnectionOptionsDlg::~CConnectionOptionsDlg() {
    if (m_boldFont)
        DeleteObject(m_boldFont);
}

DialogTemplate CConnectionOptionsDlg::GetTemplate() const {
    using namespace DialogItems;
    return {.caption = L"Настройки подключения к интернету",
            .width = 420,
            .height = 268,
            .items = {Label(kProxyHeading, L"Настройки прокси для доступа в Интернет", {16, 16, 388, 16}),
                      Radio(kNoProxy, L"Не использовать прокси", {14, 40, 390, 20}),
                      Radio(kSystemProxy, L"Брать настройки из системы", {14, 64, 390, 20}),
                      Radio(kCustomProxy, L"Указать настройки прокси вручную", {14, 88, 390, 20}),
                      Label(kAddressLabel, L"Сервер", {38, 116, 52, 24}, SS_CENTERIMAGE),
                      Edit(kAddress, {92, 116, 200, 24}),
                      Label(kPortLabel, L"Порт", {304, 116, 36, 24}, SS_CENTERIMAGE),
                      Edit(kPort, {342, 116, 62, 24}, ES_NUMBER),
                      Label(kAuthHeading, L"Параметры авторизации на сервере", {16, 160, 388, 16}),
                      CheckBox(kNeedsAuth, L"Требуется авторизация", {14, 186, 180, 20}),
                      Button(kConfigureAuth, L"Настроить", {204, 184, 88, 24}), Button(IDOK, L"OK", {220, 228, 88, 24}),
                      Button(IDCANCEL, L"Отмена", {316, 228, 88, 24})},
            .inPixels = true,
            .helpPage = L"options.html#connection"};
}

bool CConnectionOptionsDlg::OnInitDialog() {
    MakeHeadingsBold();

    m_initial = *m_options.Get();
    CheckRadioButton(Handle(), kNoProxy, kCustomProxy, RadioOf(m_initial.mode));
    SetText(kAddress, m_initial.address);
    SetText(kPort, IntToWString(m_initial.port));
    SetChecked(kNeedsAuth, m_initial.authType != AuthType::None);
    m_authDialog = std::make_unique<CConfigAuthDlg>(
        CConfigAuthDlg::Values{m_initial.authType, m_initial.login, m_initial.password, m_initial.trustAllModules},
        Handle());

    UpdateEnabledStates();
    return true;
}

void CConnectionOptionsDlg::MakeHeadingsBold() {
    if (!m_boldFont) {
        LOGFONTW font{};
        GetObjectW(reinterpret_cast<HFONT>(SendMessageW(Handle(), WM_GETFONT, 0, 0)), sizeof font, &font);
        font.lfWeight = FW_BOLD;
        m_boldFont = CreateFontIndirectW(&font);
    }
    for (const int id : {kProxyHeading, kAuthHeading})
        SendMessageW(Item(id), WM_SETFONT, reinterpret_cast<WPARAM>(m_boldFont), TRUE);
}

void CConnectionOptionsDlg::OnClicked(int id) {
    if (id == kConfigureAuth)
        m_authDialog->DoModal();
    else
        UpdateEnabledStates();
}

void CConnectionOptionsDlg::UpdateEnabledStates() {
    const bool hasProxy = IsChecked(kSystemProxy) || IsChecked(kCustomProxy);
    EnableItems({kAddressLabel, kAddress, kPortLabel, kPort}, IsChecked(kCustomProxy));
    EnableItems({kNeedsAuth}, hasProxy);
    EnableItems({kConfigureAuth}, hasProxy && IsChecked(kNeedsAuth));
}

CConnectionOptionsDlg::ProxySettings CConnectionOptionsDlg::ReadControls() const {
    ProxySettings settings;
    settings.address = GetText(kAddress);
    settings.port = ServerAddress::ParsePort(GetText(kPort)).value_or(settings.port);
    if (IsChecked(kSystemProxy))
        settings.mode = ProxyMode::System;
    else if (IsChecked(kCustomProxy) && !settings.address.empty())
        settings.mode = ProxyMode::Custom;
    if (!IsChecked(kNeedsAuth))
        return settings;

    const CConfigAuthDlg::Values& auth = m_authDialog->GetValues();
    settings.authType = auth.type == AuthType::None ? AuthType::Custom : auth.type;
    if (auth.type == AuthType::Custom) {
        settings.login = auth.login;
        settings.password = auth.password;
        settings.trustAllModules = auth.trustAllModules;
    }
    return settings;
}

/// An address that can't work would otherwise show only as a failure of all that goes on line.
bool CConnectionOptionsDlg::AcceptsServer(const ProxySettings& settings) const {
    constexpr int kHighestPort = 0xFFFF;
    if (settings.mode != ProxyMode::Custom)
        return true;
    const bool isHost = Platform::IsHostName(settings.address);
    if (isHost && settings.port > 0 && settings.port <= kHighestPort)
        return true;
    ShowResourceMessage(isHost ? OptionsText::kWrongPort : OptionsText::kWrongHost, EngineText::kProgramName);
    SetFocus(Item(isHost ? kPort : kAddress));
    return false;
}

void CConnectionOptionsDlg::OnOK() {
    const ProxySettings settings = ReadControls();
    if (!AcceptsServer(settings))
        return;
    if (settings.mode == ProxyMode::System && Platform::IsProxyScriptIgnored())
        ShowResourceMessage(OptionsText::kScriptIgnored, EngineText::kProgramName);
    m_changed = settings != m_initial;
    m_options.Set(settings);
    EndDialog(IDOK);
}
