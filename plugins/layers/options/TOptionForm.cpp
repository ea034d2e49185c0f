#include "plugins/layers/options/TOptionForm.h"

#include "platform/net/SystemProxy.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/MessageBox.h"

#include <boost/algorithm/string.hpp>

namespace LumoLayer {
namespace {

enum Control {
    rbNoProxy = 10,
    rbIEProxy,
    rbCustomProxy,
    labProxyServer,
    edProxyServer,
    labProxyPort,
    edProxyPort,
    btnLoadCopy,
    btnSaveCopy,
    btnClose = IDCANCEL
};

constexpr int kDefaultPort = 8080;
constexpr int kHighestPort = 0xFFFF;

const DialogTemplate& Layout() {
    constexpr DWORD kField = WS_TABSTOP | WS_BORDER;
    constexpr DWORD kRadio = WS_TABSTOP | BS_AUTORADIOBUTTON;
    static const DialogTemplate layout{
        .caption = L"Дополнительные слои: Настройки",
        .width = 275,
        .height = 304,
        .items = {{WC_BUTTON, L"Соединение с интернет", 0, BS_GROUPBOX, 12, 12, 251, 136},
                  {WC_BUTTON, L"Не использовать Proxy", rbNoProxy, kRadio | WS_GROUP, 22, 32, 230, 20},
                  {WC_BUTTON, L"Взять из настроек системы", rbIEProxy, kRadio, 22, 56, 230, 20},
                  {WC_BUTTON, L"Настроить Proxy вручную", rbCustomProxy, kRadio, 22, 80, 230, 20},
                  {WC_STATIC, L"Сервер", labProxyServer, SS_CENTERIMAGE | WS_GROUP, 24, 108, 48, 24},
                  {WC_EDIT, L"127.0.0.1", edProxyServer, kField, 76, 108, 87, 24},
                  {WC_STATIC, L"Порт", labProxyPort, SS_CENTERIMAGE, 171, 108, 30, 24},
                  {WC_EDIT, std::to_wstring(kDefaultPort), edProxyPort, kField, 205, 108, 46, 24},
                  {WC_BUTTON, L"Резервная копия", 0, BS_GROUPBOX, 12, 156, 251, 92},
                  {WC_BUTTON, L"Восстановить из резервной копии", btnLoadCopy, WS_TABSTOP, 24, 176, 227, 24},
                  {WC_BUTTON, L"Создать резервную копию", btnSaveCopy, WS_TABSTOP, 24, 208, 227, 24},
                  {WC_BUTTON, L"Закрыть", IDCANCEL, WS_TABSTOP | BS_DEFPUSHBUTTON, 175, 268, 88, 24}},
        .inPixels = true};
    return layout;
}

int PortOf(const std::wstring& text) {
    const std::wstring digits = boost::trim_copy(text);
    const bool isShortNumber = digits.size() <= 5 && digits.find_first_not_of(L"0123456789") == digits.npos;
    const int port = isShortNumber && !digits.empty() ? std::stoi(digits) : 0;
    return port > 0 && port <= kHighestPort ? port : kDefaultPort;
}

} // namespace

void TOptionForm::Run(HWND owner, TRegRecord& settings, std::function<void(HWND)> saveBackup,
                      std::function<void(HWND)> restoreBackup) {
    m_settings = &settings;
    m_saveBackup = std::move(saveBackup);
    m_restoreBackup = std::move(restoreBackup);
    ShowModal(Layout(), owner);
}

INT_PTR TOptionForm::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG)
        Fill();
    // However it closes
    else if (message == WM_DESTROY)
        Store();
    return Form::OnMessage(message, wParam, lParam);
}

void TOptionForm::OnCommand(int id, int event) {
    if (event != BN_CLICKED)
        return;
    if (id == btnClose && AcceptsProxy())
        Close(id);
    else if (id == btnLoadCopy && m_restoreBackup)
        m_restoreBackup(Handle());
    else if (id == btnSaveCopy && m_saveBackup)
        m_saveBackup(Handle());
    else
        EnableServer();
}

void TOptionForm::Fill() {
    Check(m_settings->proxyType == TRegRecord::kNoProxy    ? rbNoProxy
          : m_settings->proxyType == TRegRecord::kOwnProxy ? rbCustomProxy
                                                           : rbIEProxy,
          true);
    if (m_settings->proxyType == TRegRecord::kOwnProxy) {
        SetText(edProxyServer, m_settings->server);
        SetText(edProxyPort, std::to_wstring(m_settings->port));
    }
    EnableServer();
}

void TOptionForm::Store() {
    if (IsChecked(rbNoProxy)) {
        m_settings->proxyType = TRegRecord::kNoProxy;
        m_settings->server.clear();
    } else if (IsChecked(rbIEProxy)) {
        m_settings->proxyType = TRegRecord::kSystemProxy;
    } else {
        m_settings->proxyType = TRegRecord::kOwnProxy;
        m_settings->server = Text(edProxyServer);
        m_settings->port = PortOf(Text(edProxyPort));
    }
}

bool TOptionForm::AcceptsProxy() {
    const auto tell = [this](const wchar_t* text) {
        MessageBoxW(Handle(), text, L"Дополнительные слои", MB_OK | MB_ICONWARNING);
    };
    if (IsChecked(rbCustomProxy) && !Platform::IsHostName(Text(edProxyServer))) {
        tell(L"В поле «Сервер» нужно имя прокси-сервера или его IP-адрес, без «http://» и порта, например "
             L"proxy.example.ru");
        SetFocus(Item(edProxyServer));
        return false;
    }
    if (IsChecked(rbIEProxy) && Platform::IsProxyScriptIgnored())
        tell(L"В системе прокси-сервер выбирает сценарий (PAC), но выполнить его здесь нечем, и слои будут загружаться "
             L"напрямую. Нужны пакеты glib-networking и libproxy1-plugin-webkit. Или укажите прокси-сервер вручную.");
    return true;
}

void TOptionForm::EnableServer() {
    for (const int id : {labProxyServer, edProxyServer, labProxyPort, edProxyPort})
        Enable(id, IsChecked(rbCustomProxy));
}

} // namespace LumoLayer
