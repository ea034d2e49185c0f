#pragma once

#include "platform/Types.h"

namespace Platform {

/// What the context menu of an edit control can offer just now.
struct EditAbilities {
    bool writable = false;
    bool canUndo = false;
    bool hasText = false;
    bool hasSelection = false;
    bool secret = false;
};

/// Shows the menu, and sends the control the message of the chosen item.
void RunEditMenu(HWND edit, POINT screenPoint, const EditAbilities& abilities);

} // namespace Platform
