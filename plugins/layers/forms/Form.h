#pragma once

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"

namespace LumoLayer {

/// Of the program's help.
constexpr const wchar_t* kHelpPage = L"layers.html";

/// A dialog, or a page in one, whose messages arrive here. An exception from a handler ends the message's handling.
///
/// A handler that shows a message box or a dialog handles messages, and these may close the city: then Handle is null.
/// The form itself must outlast its handlers; MessageHold sees to that where nobody else does.
class Form {
public:
    Form() = default;
    Form(const Form&) = delete;
    Form& operator=(const Form&) = delete;
    /// Destroys the window without telling the form.
    virtual ~Form();

    /// Null before it is made and after it has been destroyed.
    HWND Handle() const { return m_window; }

protected:
    /// The value that Close was given; IDCANCEL when the dialog was destroyed, -1 when it can't be shown.
    INT_PTR ShowModal(const DialogTemplate& layout, HWND owner);
    /// A modeless dialog; or a page, with WS_CHILD and DS_CONTROL among the styles.
    bool Create(const DialogTemplate& layout, HWND parent);
    /// A page that fills its parent. The items' places are in pixels.
    bool CreatePage(std::vector<DialogItem> items, HWND parent);
    void Close(INT_PTR result) { EndDialog(m_window, result); }

    /// For WM_INITDIALOG, TRUE gives the focus to the first control.
    virtual INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    /// A control's event; Escape comes as IDCANCEL.
    virtual void OnCommand(int id, int event) = 0;

    HWND Item(int id) const { return GetDlgItem(m_window, id); }
    std::wstring Text(int id) const { return GetDlgItemTextW(m_window, id); }
    void SetText(int id, const std::wstring& text) { SetDlgItemTextW(m_window, id, text.c_str()); }
    bool IsChecked(int id) const { return IsDlgButtonChecked(m_window, id) == BST_CHECKED; }
    void Check(int id, bool checked) { CheckDlgButton(m_window, id, checked ? BST_CHECKED : BST_UNCHECKED); }
    void Enable(int id, bool enabled) { EnableWindow(Item(id), enabled); }
    void Show(int id, bool shown) { ShowWindow(Item(id), shown ? SW_SHOWNA : SW_HIDE); }

private:
    DialogProcedure Procedure();

    HWND m_window = nullptr;
};

} // namespace LumoLayer
