#pragma once

#include "platform/Types.h"

class BaseViewThreadContext;

/// Cut, copy and paste for the edit window of a suggestion field.
class VeskPopupCtrlContextMenu {
public:
    VeskPopupCtrlContextMenu(BaseViewThreadContext& context, HWND edit) : m_context(context), m_edit(edit) {}

    /// Returns when the menu has closed and the chosen command has run. A view without a frame shows none.
    void Show(POINT screenPoint) const;

private:
    BaseViewThreadContext& m_context;
    HWND m_edit;
};
