#include "platform/windows/Desktop.h"

#include "platform/PluginCalls.h"
#include "platform/system/Errors.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Placement.h"
#include "platform/windows/tree/Window.h"

#include <cmath>

using namespace Platform;

namespace {

constexpr LOGFONTW kMessageFont{.lfHeight = -13, .lfWeight = FW_NORMAL, .lfFaceName = L"Tahoma"};

constexpr std::pair<int, int> kFixedMetrics[] = {{SM_CXVSCROLL, kScrollBarWidth},
                                                 {SM_CYHSCROLL, kScrollBarWidth},
                                                 {SM_CYCAPTION, 32},
                                                 {SM_CXBORDER, 1},
                                                 {SM_CYBORDER, 1},
                                                 {SM_CXICON, 32},
                                                 {SM_CYICON, 32},
                                                 {SM_CXCURSOR, 32},
                                                 {SM_CYCURSOR, 32},
                                                 {SM_CXDOUBLECLK, 4},
                                                 {SM_CYDOUBLECLK, 4}};

constexpr std::pair<int, COLORREF ControlColours::*> kColours[] = {
    {COLOR_MENU, &ControlColours::window},           {COLOR_WINDOW, &ControlColours::window},
    {COLOR_MENUTEXT, &ControlColours::text},         {COLOR_WINDOWTEXT, &ControlColours::text},
    {COLOR_HIGHLIGHT, &ControlColours::selected},    {COLOR_HIGHLIGHTTEXT, &ControlColours::text},
    {COLOR_BTNFACE, &ControlColours::face},          {COLOR_BTNSHADOW, &ControlColours::border},
    {COLOR_GRAYTEXT, &ControlColours::disabledText}, {COLOR_BTNTEXT, &ControlColours::text},
    {COLOR_3DDKSHADOW, &ControlColours::mutedText},  {COLOR_3DLIGHT, &ControlColours::line},
    {COLOR_INFOTEXT, &ControlColours::text},         {COLOR_INFOBK, &ControlColours::window},
    {COLOR_HOTLIGHT, &ControlColours::accent}};

/// Zero for an index that is not in the table.
template <class Table>
auto ValueAt(const Table& table, int index) {
    const auto found = std::ranges::find_if(table, [&](const auto& entry) { return entry.first == index; });
    return found == std::end(table) ? decltype(found->second){} : found->second;
}

int KeyboardDelay() {
    constexpr double kStep = 250;
    return std::clamp<int>(std::lround(TheDisplay().KeyboardRepeat().delay / kStep) - 1, 0, 3);
}

int KeyboardSpeed() {
    constexpr double kSlowest = 2.5;
    constexpr double kFastest = 30;
    constexpr int kSteps = 31;
    const double perSecond = 1000.0 / TheDisplay().KeyboardRepeat().interval;
    return std::clamp<int>(std::lround((perSecond - kSlowest) * kSteps / (kFastest - kSlowest)), 0, kSteps);
}

/// A tool window may lie on another monitor than its owner, where the user works.
RECT LastWorkArea() {
    Lock lock = LockScheduler();
    for (const Window* window : Screen().windows)
        if (window->frame.onDisplay && !window->owner && !(window->exStyle & WS_EX_NOACTIVATE)) {
            const RECT place = window->rect;
            lock.unlock();
            return WorkAreaOf(place);
        }
    lock.unlock();
    return TheDisplay().Monitors().front().workArea;
}

} // namespace

bool HasDisplay() {
    return TheDisplay().IsReal();
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN: return TheDisplay().ScreenSize().cx;
    case SM_CYSCREEN: return TheDisplay().ScreenSize().cy;
    case SM_CXFULLSCREEN: return Width(LastWorkArea());
    case SM_CYFULLSCREEN: return Height(LastWorkArea());
    default: return ValueAt(kFixedMetrics, index);
    }
}

COLORREF GetSysColor(int index) {
    const auto colour = ValueAt(kColours, index);
    return colour ? GetControlColours().*colour : 0;
}

HBRUSH GetSysColorBrush(int index) {
    return ValueAt(kColours, index) ? SharedBrush(GetSysColor(index)) : nullptr;
}

BOOL SystemParametersInfoW(UINT action, UINT, void* data, UINT) {
    if (data && action == SPI_GETNONCLIENTMETRICS)
        *static_cast<NONCLIENTMETRICSW*>(data) = {sizeof(NONCLIENTMETRICSW), kMessageFont, kMessageFont};
    else if (data && action == SPI_GETWORKAREA)
        *static_cast<RECT*>(data) = LastWorkArea();
    else if (data && (action == SPI_GETKEYBOARDDELAY || action == SPI_GETKEYBOARDSPEED))
        *static_cast<int*>(data) = action == SPI_GETKEYBOARDDELAY ? KeyboardDelay() : KeyboardSpeed();
    else
        return Fail(ERROR_INVALID_PARAMETER);
    return TRUE;
}

RECT WorkAreaOf(const RECT& place) {
    const auto distance = [at = POINT{(place.left + place.right) / 2, place.top}](const Monitor& monitor) {
        const RECT& area = monitor.area;
        return std::hypot(at.x - std::clamp(at.x, area.left, area.right - 1),
                          at.y - std::clamp(at.y, area.top, area.bottom - 1));
    };
    return std::ranges::min(TheDisplay().Monitors(), {}, distance).workArea;
}

RECT FitOnScreen(const RECT& window, DWORD style) {
    RECT area = WorkAreaOf(window);
    const int title = (style & WS_CAPTION) == WS_CAPTION ? GetSystemMetrics(SM_CYCAPTION) : 0;
    SIZE size{Width(window), Height(window)};
    if (style & WS_THICKFRAME)
        size = {std::min(size.cx, Width(area)), std::min(size.cy, Height(area) - title)};
    // Where both don't fit, the window's buttons come first; and most title bars are lower than that.
    area.top += std::clamp(Height(area) - size.cy, 0, title);
    return MoveInto(area, MakeRect({window.left, window.top}, size));
}

RECT Platform::PopupLimits(POINT point) {
    return WorkAreaOf({point.x, point.y, point.x, point.y});
}

BOOL MessageBeep(UINT) {
    TheDisplay().Beep();
    return HasDisplay();
}
