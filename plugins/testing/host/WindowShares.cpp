#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/EditControl.h"
#include "plugins/testing/Share.h"

using namespace VeskCore;

namespace TestPlugin {
namespace {

/// Holds up the first start with a modal dialog, in a corner where the start-up dialog does not cover it.
class PauseShare final : public Share {
public:
    explicit PauseShare(Host&) {
        if (static bool asked = false; !std::exchange(asked, true))
            DialogBoxIndirectW({.caption = L"Пауза", .width = 80, .height = 30}, nullptr, OnMessage);
    }

private:
    static INT_PTR OnMessage(HWND dialog, UINT message, WPARAM, LPARAM) {
        if (message == WM_INITDIALOG)
            SetWindowPos(dialog, nullptr, 50, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        else if (message == WM_COMMAND)
            EndDialog(dialog, 0);
        return FALSE;
    }
};

/// A modeless dialog with two fields. It has no message loop: its keys are the program's business.
class DialogShare final : public Share {
public:
    explicit DialogShare(Host& host) : m_host(host) {
        const DialogTemplate layout{.caption = L"Окно модуля",
                                    .style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE,
                                    .width = 120,
                                    .height = 44,
                                    .items = {{WC_EDIT, L"", kFirstField, WS_BORDER | WS_TABSTOP, 7, 7, 106, 12},
                                              {WC_EDIT, L"", kSecondField, WS_BORDER | WS_TABSTOP, 7, 25, 106, 12}}};
        m_dialog = CreateDialogIndirectW(layout, Ask(host.frame, &IBaseViewFrame::get_HWindow),
                                         std::bind_front(&DialogShare::OnMessage, this));
    }

    void Terminate() override { DestroyWindow(m_dialog); }

private:
    static constexpr int kFirstField = 7001;
    static constexpr int kSecondField = 7002;

    INT_PTR OnMessage(HWND dialog, UINT message, WPARAM wParam, LPARAM) const {
        const int command = message == WM_COMMAND ? LOWORD(wParam) : 0;
        if (command == IDOK)
            m_host.Note(GetDlgItemTextW(dialog, kFirstField) + L'|' + GetDlgItemTextW(dialog, kSecondField));
        else if (command == IDCANCEL)
            ShowWindow(dialog, SW_HIDE);
        return message == WM_INITDIALOG;
    }

    const Host& m_host;
    HWND m_dialog = nullptr;
};

const ShareRegistration<PauseShare> pausing(L"pause");
const ShareRegistration<DialogShare> modeless(L"dialog");

} // namespace
} // namespace TestPlugin
