#include "plugins/shared/text/Escaping.h"

std::wstring EscapeMarkup(std::wstring_view text) {
    std::wstring markup;
    markup.reserve(text.size());
    for (const wchar_t letter : text) {
        switch (letter) {
        case L'&': markup += L"&amp;"; break;
        case L'<': markup += L"&lt;"; break;
        case L'>': markup += L"&gt;"; break;
        case L'"': markup += L"&quot;"; break;
        default: markup += letter;
        }
    }
    return markup;
}
