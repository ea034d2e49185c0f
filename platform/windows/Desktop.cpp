#include "platform/windows/Desktop.h"

#include "platform/system/Errors.h"
#include "platform/windows/tree/Window.h"

#include <array>

using namespace Platform;

namespace {

constexpr LOGFONTW kMessageFont{.lfHeight = -13, .lfWeight = FW_NORMAL, .lfFaceName = L"Tahoma"};

constexpr std::pair<int, int> kFixedMetrics[] = {
    {SM_CXVSCROLL, 17}, {SM_CYHSCROLL, 17}, {SM_CXBORDER, 1},  {SM_CYBORDER, 1},    {SM_CXICON, 32},
    {SM_CYICON, 32},    {SM_CXCURSOR, 32},  {SM_CYCURSOR, 32}, {SM_CXDOUBLECLK, 4}, {SM_CYDOUBLECLK, 4}};

constexpr std::pair<int, COLORREF> kColours[] = {
    {COLOR_MENU, RGB(255, 255, 255)},       {COLOR_WINDOW, RGB(255, 255, 255)},
    {COLOR_MENUTEXT, RGB(0, 0, 0)},         {COLOR_WINDOWTEXT, RGB(0, 0, 0)},
    {COLOR_HIGHLIGHT, RGB(0, 110, 205)},    {COLOR_HIGHLIGHTTEXT, RGB(255, 255, 255)},
    {COLOR_BTNFACE, RGB(243, 243, 243)},    {COLOR_BTNSHADOW, RGB(190, 190, 190)},
    {COLOR_GRAYTEXT, RGB(150, 150, 150)},   {COLOR_BTNTEXT, RGB(0, 0, 0)},
    {COLOR_3DDKSHADOW, RGB(105, 105, 105)}, {COLOR_3DLIGHT, RGB(227, 227, 227)},
    {COLOR_INFOTEXT, RGB(0, 0, 0)},         {COLOR_INFOBK, RGB(255, 255, 225)}};

/// Zero for an index that is not in the table.
template <class Table>
auto ValueAt(const Table& table, int index) {
    const auto found = std::ranges::find_if(table, [&](const auto& entry) { return entry.first == index; });
    return found == std::end(table) ? decltype(found->second){} : found->second;
}

} // namespace

bool HasDisplay() {
    return TheDisplay().IsReal();
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN: return TheDisplay().ScreenSize().cx;
    case SM_CYSCREEN: return TheDisplay().ScreenSize().cy;
    default: return ValueAt(kFixedMetrics, index);
    }
}

COLORREF GetSysColor(int index) {
    return ValueAt(kColours, index);
}

HBRUSH GetSysColorBrush(int index) {
    static const auto brushes = [] {
        std::array<std::pair<int, HBRUSH>, std::size(kColours)> made;
        std::ranges::transform(kColours, made.begin(), [](const auto& entry) {
            return std::pair(entry.first, CreateSolidBrush(entry.second));
        });
        return made;
    }();
    return ValueAt(brushes, index);
}

BOOL SystemParametersInfoW(UINT action, UINT, void* data, UINT) {
    if (data && action == SPI_GETNONCLIENTMETRICS)
        *static_cast<NONCLIENTMETRICSW*>(data) = {sizeof(NONCLIENTMETRICSW), kMessageFont, kMessageFont};
    else if (data && action == SPI_GETWORKAREA)
        *static_cast<RECT*>(data) = TheDisplay().WorkArea();
    else
        return Fail(ERROR_INVALID_PARAMETER);
    return TRUE;
}

BOOL MessageBeep(UINT) {
    TheDisplay().Beep();
    return HasDisplay();
}
