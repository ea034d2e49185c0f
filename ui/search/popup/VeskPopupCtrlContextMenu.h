#pragma once

#include "platform/Types.h"

/// Cut, copy and paste for the edit window of a suggestion field.
class VeskPopupCtrlContextMenu {
public:
    explicit VeskPopupCtrlContextMenu(HWND edit) : m_edit(edit) {}

    /// Returns when the menu has closed and the chosen command has run.
    void Show(POINT screenPoint) const;

private:
    HWND m_edit;
};
