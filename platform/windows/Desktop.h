#pragma once

#include "platform/Rect.h"
#include "platform/drawing/Text.h"

/// Whether windows appear on a real display. The first call connects to it. Without one, everything works the same on
/// a screen in memory, which TestDrive.h gives input to and takes pictures of.
bool HasDisplay();

constexpr int SM_CXSCREEN = 0; ///< of all monitors together
constexpr int SM_CYSCREEN = 1;
constexpr int SM_CXVSCROLL = 2;
constexpr int SM_CYHSCROLL = 3;
constexpr int SM_CYCAPTION = 4; ///< at most so high a title bar the desktop puts above a window
constexpr int SM_CXBORDER = 5;
constexpr int SM_CYBORDER = 6;
constexpr int SM_CXICON = 11;
constexpr int SM_CYICON = 12;
constexpr int SM_CXCURSOR = 13;
constexpr int SM_CYCURSOR = 14;
constexpr int SM_CXFULLSCREEN = 16; ///< of SPI_GETWORKAREA
constexpr int SM_CYFULLSCREEN = 17;
constexpr int SM_CXDOUBLECLK = 36;
constexpr int SM_CYDOUBLECLK = 37;

/// 0 for an unknown index.
int GetSystemMetrics(int index);

// System colours follow Skin.h.
constexpr int COLOR_MENU = 4;
constexpr int COLOR_WINDOW = 5;
constexpr int COLOR_MENUTEXT = 7;
constexpr int COLOR_WINDOWTEXT = 8;
constexpr int COLOR_HIGHLIGHT = 13;
constexpr int COLOR_HIGHLIGHTTEXT = 14;
constexpr int COLOR_BTNFACE = 15;
constexpr int COLOR_BTNSHADOW = 16;
constexpr int COLOR_GRAYTEXT = 17;
constexpr int COLOR_BTNTEXT = 18;
constexpr int COLOR_3DDKSHADOW = 21;
constexpr int COLOR_3DLIGHT = 22;
constexpr int COLOR_INFOTEXT = 23;
constexpr int COLOR_INFOBK = 24;
constexpr int COLOR_HOTLIGHT = 26; ///< the accent

COLORREF GetSysColor(int index);

/// Shared; never delete it.
HBRUSH GetSysColorBrush(int index);

constexpr UINT SPI_GETKEYBOARDSPEED = 0x000A;    ///< fills an int: 0 is 2.5 repeats a second, 31 is 30
constexpr UINT SPI_GETKEYBOARDDELAY = 0x0016;    ///< fills an int: 0 is 250 ms, 3 is a second
constexpr UINT SPI_GETNONCLIENTMETRICS = 0x0029; ///< fills a NONCLIENTMETRICSW
constexpr UINT SPI_GETWORKAREA = 0x0030;         ///< fills a RECT: of the monitor that the program was on last

struct NONCLIENTMETRICSW {
    UINT cbSize;
    LOGFONTW lfMenuFont;
    LOGFONTW lfMessageFont;
};

BOOL SystemParametersInfoW(UINT action, UINT parameter, void* data, UINT flags);

/// What a window there, and its popups, stay within: the work area of the monitor that has the middle of the place's
/// upper edge, or else of the nearest.
RECT WorkAreaOf(const RECT& place);

/// Moves it no further than it takes. Of a rectangle that is too large, the upper left corner lies within the area.
constexpr RECT MoveInto(const RECT& area, RECT rect) {
    OffsetRect(&rect, std::min(area.right - rect.right, 0), std::min(area.bottom - rect.bottom, 0));
    OffsetRect(&rect, std::max(area.left - rect.left, 0), std::max(area.top - rect.top, 0));
    return rect;
}

/// The same window wholly on the screen, with the title bar that the desktop puts above it. Only one that can be sized
/// shrinks for that.
RECT FitOnScreen(const RECT& window, DWORD style);

/// Sounds the display's bell, whatever the kind; FALSE without a display.
BOOL MessageBeep(UINT kind);
