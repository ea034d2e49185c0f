#include "platform/windows/ClipboardText.h"

#include "platform/windows/Clipboard.h"

#include <algorithm>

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
