#include "platform/windows/controls/edit/EditCommands.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Menus.h"
#include "platform/windows/Messages.h"

namespace Platform {

void RunEditMenu(HWND edit, POINT screenPoint, const EditAbilities& abilities) {
    const HMENU menu = CreatePopupMenu();
    const auto add = [&](UINT message, const wchar_t* text, bool enabled) {
        AppendMenuW(menu, enabled ? MF_STRING : MF_GRAYED, message, text);
    };
    const bool canCopy = abilities.hasSelection && !abilities.secret;
    add(WM_UNDO, L"&Отменить\tCtrl+Z", abilities.writable && abilities.canUndo);
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    add(WM_CUT, L"&Вырезать\tCtrl+X", abilities.writable && canCopy);
    add(WM_COPY, L"&Копировать\tCtrl+C", canCopy);
    add(WM_PASTE, L"Вст&авить\tCtrl+V", abilities.writable);
    add(WM_CLEAR, L"&Удалить\tDel", abilities.writable && abilities.hasSelection);
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    add(EM_SETSEL, L"Выделить в&сё\tCtrl+A", abilities.hasText);

    const auto chosen =
        static_cast<UINT>(TrackPopupMenu(menu, TPM_RETURNCMD, screenPoint.x, screenPoint.y, 0, edit, nullptr));
    DestroyMenu(menu);
    if (chosen)
        SendMessageW(edit, chosen, 0, chosen == EM_SETSEL ? -1 : 0);
}

} // namespace Platform
