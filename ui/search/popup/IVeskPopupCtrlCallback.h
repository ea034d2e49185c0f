#pragma once

#include "platform/Types.h"

/// What a VeskPopupCtrl tells its owner. None of these may destroy the control.
class IVeskPopupCtrlCallback {
public:
    /// By the user, or by VeskPopupCtrl::SetText.
    virtual void OnTextChanged() = 0;

    /// Another row is current, or none. With `withText`, its text belongs into the field.
    virtual void OnItemChosen(bool withText) = 0;

    /// Enter, or a click on a row after its text was taken.
    virtual void OnSearchKey() = 0;

    virtual void OnPopupShown(bool shown) = 0;
    virtual void OnSetFocus(HWND previous) = 0;
    /// The user has gone to another window of the program. Going to another program leaves no field.
    virtual void OnKillFocus(HWND next) = 0;

    /// The point is in the client area of the edit window.
    virtual void OnContextMenu(int x, int y) = 0;

protected:
    ~IVeskPopupCtrlCallback() = default;
};
