#include "ui/frame/dialogs/DialogKeys.h"

#include "platform/windows/Dialogs.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/Input.h"

bool PassKeyToDialog(HWND dialog, const MSG& message) {
    const WPARAM key = message.message == WM_KEYDOWN ? message.wParam : 0;
    const bool mayBeShortcut = (key >= VK_F1 && key <= VK_F12) || (key >= 'A' && key <= 'Z' && IsKeyHeld(VK_CONTROL));
    const bool isKey = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    return dialog && isKey && !mayBeShortcut && IsDialogMessageW(dialog, &message);
}
