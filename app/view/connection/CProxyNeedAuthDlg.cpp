#include "app/view/connection/CProxyNeedAuthDlg.h"

#include "core/dialogs/DialogItems.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Replace.h"
#include "platform/drawing/Text.h"
#include "platform/windows/DisabledWindows.h"
#include "platform/windows/Input.h"

namespace {

constexpr int kTrustAllModules = 1139;
constexpr int kLogin = 1144;
constexpr int kPassword = 1145;
constexpr int kLoginLabel = 1147;
constexpr int kPasswordLabel = 1148;
constexpr int kMessage = 1152;

constexpr std::size_t kLongestReason = 200;

std::vector<HWND> TopLevelWindows() {
    std::vector<HWND> windows;
    EnumWindows([&](HWND window) {
        windows.push_back(window);
        return true;
    });
    return windows;
}

int TextHeight(HWND control, const std::wstring& text) {
    RECT rect = ClientRectOf(control);
    const HDC dc = GetDC(control);
    SelectObject(dc, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    DrawTextW(dc, text.c_str(), -1, &rect, DT_CALCRECT | DT_WORDBREAK | DT_EDITCONTROL | DT_NOPREFIX);
    ReleaseDC(control, dc);
    return text.empty() ? 0 : Height(rect);
}

} // namespace

INT_PTR CProxyNeedAuthDlg::DoModal() {
    if (GetCapture())
        ReleaseCapture();
    const HWND active = GetActiveWindow();
    Platform::DisabledWindows disabled(TopLevelWindows());

    const INT_PTR result = RunModal(nullptr);
    disabled.Enable();
    if (active)
        SetActiveWindow(active);
    return result;
}

DialogTemplate CProxyNeedAuthDlg::GetTemplate() const {
    using namespace DialogItems;
    return {
        .caption = L"Требуется авторизация",
        .width = 360,
        .height = 204,
        .items = {Label(kMessage, {}, {16, 16, 328, 32}, SS_NOPREFIX),
                  Label(kLoginLabel, L"Логин", {16, 60, 60, 24}, SS_CENTERIMAGE), Edit(kLogin, {80, 60, 264, 24}),
                  Label(kPasswordLabel, L"Пароль", {16, 92, 60, 24}, SS_CENTERIMAGE),
                  Edit(kPassword, {80, 92, 264, 24}, ES_PASSWORD),
                  CheckBox(kTrustAllModules, L"Доверять параметры всем модулям Velm", {14, 128, 330, 20}, BS_MULTILINE),
                  Button(IDOK, L"ОК", {160, 164, 88, 24}), Button(IDCANCEL, L"Отмена", {256, 164, 88, 24})},
        .inPixels = true,
        .helpPage = L"options.html#connection"};
}

bool CProxyNeedAuthDlg::OnInitDialog() {
    const auto settings = m_options.Get();
    SetText(kLogin, settings->login);
    SetText(kPassword, settings->password);
    SetChecked(kTrustAllModules, settings->trustAllModules);

    const std::wstring reason = m_reason.empty() ? L"" : TruncateWithEllipsis(m_reason, kLongestReason) + L'\n';
    ShowMessage(reason + m_client->GetProxyAuthPrompt());
    return true;
}

void CProxyNeedAuthDlg::ShowMessage(const std::wstring& message) {
    SetText(kMessage, message);
    RECT place = ItemRect(kMessage);
    const int growth = TextHeight(Item(kMessage), message) - Height(place);
    place.bottom += growth;
    MoveWindowTo(Item(kMessage), place);
    if (IsRectEmpty(&place))
        ShowWindow(Item(kMessage), SW_HIDE);

    for (const int id : {kLoginLabel, kLogin, kPasswordLabel, kPassword, kTrustAllModules, IDOK, IDCANCEL}) {
        RECT rect = ItemRect(id);
        OffsetRect(&rect, 0, growth);
        MoveWindowTo(Item(id), rect);
    }

    RECT frame{};
    GetWindowRect(Handle(), &frame);
    frame.bottom += growth;
    MoveWindowTo(Handle(), frame);
}

void CProxyNeedAuthDlg::OnOK() {
    m_options.SetLogin({GetText(kLogin), GetText(kPassword)}, IsChecked(kTrustAllModules));
    EndDialog(IDOK);
}
