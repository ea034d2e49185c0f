#pragma once

#include "platform/windows/Dialogs.h"

/// The base of the program's modal dialogs. The object may be run again, and keeps its members between the runs.
class ModalDialog {
public:
    /// Without an owner it takes the window that is active when it is run.
    explicit ModalDialog(HWND owner = nullptr) : m_owner(owner) {}
    ModalDialog(const ModalDialog&) = delete;
    ModalDialog& operator=(const ModalDialog&) = delete;
    virtual ~ModalDialog() = default;

    /// What EndDialog was given. What a handler throws ends the dialog and comes out here. Throws Tesvil::exception
    /// when the window cannot be made.
    virtual INT_PTR DoModal();

    /// Null while it does not run.
    HWND Handle() const { return m_window; }

protected:
    virtual DialogTemplate GetTemplate() const = 0;

    /// True gives the focus to the first tab stop.
    virtual bool OnInitDialog() { return true; }
    /// Enter, and Escape or the close box. They end the dialog with IDOK and IDCANCEL.
    virtual void OnOK() { EndDialog(IDOK); }
    virtual void OnCancel() { EndDialog(IDCANCEL); }
    /// A click on any other button or link.
    virtual void OnClicked(int /*id*/) {}

    /// Answers as a DialogProcedure does. An override passes on to it what it does not handle.
    virtual INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

    /// With exactly this owner, which may be none.
    INT_PTR RunModal(HWND owner);
    void EndDialog(INT_PTR result);

    HWND Item(int id) const { return GetDlgItem(m_window, id); }
    /// In the dialog's client coordinates.
    RECT ItemRect(int id) const;
    void EnableItems(std::initializer_list<int> ids, bool enabled);

    std::wstring GetText(int id) const { return GetDlgItemTextW(m_window, id); }
    void SetText(int id, const std::wstring& text) { SetDlgItemTextW(m_window, id, text.c_str()); }
    bool IsChecked(int id) const;
    void SetChecked(int id, bool checked);

private:
    HWND m_owner;
    HWND m_window = nullptr;
};
