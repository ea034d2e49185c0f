#include "platform/windows/controls/pickers/Swatch.h"

#include "platform/windows/controls/Look.h"

#include <cwchar>

namespace Platform {

std::wstring ColourName(COLORREF colour) {
    wchar_t name[8];
    std::swprintf(name, std::size(name), L"#%02X%02X%02X", GetRValue(colour), GetGValue(colour), GetBValue(colour));
    return name;
}

std::optional<COLORREF> ColourNamed(std::wstring name) {
    name.erase(0, name.starts_with(L'#') ? 1 : 0);
    if (name.size() != 6 || name.find_first_not_of(L"0123456789abcdefABCDEF") != name.npos)
        return std::nullopt;
    const unsigned long value = std::wcstoul(name.c_str(), nullptr, 16);
    return RGB(static_cast<BYTE>(value >> 16), static_cast<BYTE>(value >> 8), static_cast<BYTE>(value));
}

void PaintSwatch(HDC dc, const RECT& rect, COLORREF colour) {
    PaintOutlined(dc, rect, 3, Mix(colour, RGB(0, 0, 0), 20), colour);
}

} // namespace Platform
