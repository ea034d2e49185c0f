#include "ui/frame/dialogs/VeskModelessDialogBase.h"

#include "ui/frame/dialogs/DialogKeys.h"

VeskModelessDialogBase::~VeskModelessDialogBase() {
    const HWND window = m_window;
    ForgetWindow();
    if (window)
        DestroyWindow(window);
}

bool VeskModelessDialogBase::Create(const DialogTemplate& layout, HWND parent, VeskMessageLoopImitation* loop) {
    if (m_window)
        return false;
    if (loop)
        m_filter.emplace(*loop, this);

    m_link = std::make_shared<VeskModelessDialogBase*>(this);
    const auto procedure = [link = std::weak_ptr(m_link)](HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        VeskModelessDialogBase* self = link.expired() ? nullptr : *link.lock();
        return self ? self->Route(dialog, message, wParam, lParam) : 0;
    };
    if (!CreateDialogIndirectW(layout, parent, procedure))
        ForgetWindow();
    return m_window != nullptr;
}

void VeskModelessDialogBase::Destroy() {
    if (m_window)
        DestroyWindow(m_window);
}

BOOL VeskModelessDialogBase::PreTranslateMessage(MSG* message) {
    return PassKeyToDialog(m_window, *message);
}

void VeskModelessDialogBase::OnOK() {
    ShowWindow(m_window, SW_HIDE);
}

void VeskModelessDialogBase::OnCancel() {
    ShowWindow(m_window, SW_HIDE);
}

INT_PTR VeskModelessDialogBase::OnMessage(UINT message, WPARAM wParam, LPARAM) {
    if (message == WM_INITDIALOG)
        return OnInitDialog();
    if (message != WM_COMMAND)
        return 0;

    switch (LOWORD(wParam)) {
    case IDOK: OnOK(); return TRUE;
    case IDCANCEL: OnCancel(); return TRUE;
    }
    return 0;
}

INT_PTR VeskModelessDialogBase::Route(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    m_window = dialog;
    if (message == WM_NCDESTROY)
        ForgetWindow();
    return OnMessage(message, wParam, lParam);
}

void VeskModelessDialogBase::ForgetWindow() {
    m_window = nullptr;
    m_link.reset();
    m_filter.reset();
}
