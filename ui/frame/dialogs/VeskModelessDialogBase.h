#pragma once

#include "api/util/LoopRegistration.h"
#include "platform/windows/Dialogs.h"

#include <optional>

/// The base of the program's modeless dialogs and dialog pages. One that is hidden along with its minimised owner comes
/// back with it.
class VeskModelessDialogBase : public CMessageFilter {
public:
    VeskModelessDialogBase() = default;
    VeskModelessDialogBase(const VeskModelessDialogBase&) = delete;
    VeskModelessDialogBase& operator=(const VeskModelessDialogBase&) = delete;
    /// Destroys the window without telling the object. A class that wants WM_DESTROY calls Destroy in its destructor.
    virtual ~VeskModelessDialogBase();

    /// The dialog gets its keys through the loop of its owner's frame. A page inside another dialog needs none.
    /// False on failure, and when there is a window already.
    bool Create(const DialogTemplate& layout, HWND parent, VeskMessageLoopImitation* loop);
    void Destroy();

    /// Null before Create and after the window has been destroyed.
    HWND Handle() const { return m_window; }

    /// Tab, arrows, mnemonics, Enter and Escape.
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    /// True gives the focus to the first tab stop.
    virtual bool OnInitDialog() { return true; }
    /// Enter, and Escape or the close box. Both hide the dialog.
    virtual void OnOK();
    virtual void OnCancel();

    /// Answers as a DialogProcedure does. An override passes on to it what it does not handle.
    virtual INT_PTR OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

private:
    INT_PTR Route(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
    void ForgetWindow();

    HWND m_window = nullptr;
    std::optional<FilterRegistration> m_filter;
    /// What the window's procedure knows of the object; it ends with the object or the window, whichever goes first.
    std::shared_ptr<VeskModelessDialogBase*> m_link;
};
