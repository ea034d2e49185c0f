#include "platform/windows/controls/edit/EditCommands.h"

#include "platform/windows/Clipboard.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Menus.h"
#include "platform/windows/Messages.h"

#include <algorithm>

namespace Platform {

std::wstring ReadClipboardText(HWND owner) {
    if (!OpenClipboard(owner))
        return {};
    std::wstring text;
    if (const HGLOBAL block = GetClipboardData(CF_UNICODETEXT)) {
        const auto* units = static_cast<const char16_t*>(GlobalLock(block));
        text.assign(units, std::find(units, units + GlobalSize(block) / sizeof(char16_t), u'\0'));
        GlobalUnlock(block);
    }
    CloseClipboard();
    return text;
}

bool WriteClipboardText(HWND owner, std::wstring_view text) {
    if (!OpenClipboard(owner))
        return false;
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(char16_t));
    std::ranges::copy(text, static_cast<char16_t*>(GlobalLock(block)));
    GlobalUnlock(block);
    EmptyClipboard();
    SetClipboardData(CF_UNICODETEXT, block);
    return CloseClipboard();
}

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
