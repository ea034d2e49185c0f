#pragma once

#include "platform/Types.h"

// Device contexts and their state. Each setter returns the value that it replaces.

/// A memory context at the resolution of `reference`, or of the screen for null. It starts with BLACK_PEN,
/// WHITE_BRUSH, SYSTEM_FONT, black text on opaque white, and a stock bitmap on which nothing shows.
HDC CreateCompatibleDC(HDC reference);
BOOL DeleteDC(HDC dc);

/// Pushes modes, colours, origins, selected objects and clipping; returns the level to restore, 0 on failure.
int SaveDC(HDC dc);

/// A negative level counts from the top: -1 is the latest.
BOOL RestoreDC(HDC dc, int level);

/// Drawing is never deferred, so the pixels are always up to date.
BOOL GdiFlush();

constexpr int HORZSIZE = 4; ///< Millimetres.
constexpr int VERTSIZE = 6;
constexpr int HORZRES = 8; ///< Pixels.
constexpr int VERTRES = 10;
constexpr int BITSPIXEL = 12;
constexpr int PLANES = 14;
constexpr int LOGPIXELSX = 88;
constexpr int LOGPIXELSY = 90;
constexpr int PHYSICALWIDTH = 110; ///< The printer's whole sheet, in pixels; 0 for the screen.
constexpr int PHYSICALHEIGHT = 111;
constexpr int PHYSICALOFFSETX = 112; ///< Where the printable area starts on it.
constexpr int PHYSICALOFFSETY = 113;

/// Screen and memory contexts have 96 pixels to the inch; their sizes are the screen's, not the bitmap's.
int GetDeviceCaps(HDC dc, int index);

constexpr int MM_TEXT = 1;

/// Always MM_TEXT: a unit is a pixel, and y grows downwards.
int GetMapMode(HDC dc);

/// The device pixel on which the logical point (0, 0) lands.
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* previous);
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* previous);
BOOL GetViewportOrgEx(HDC dc, POINT* origin);

/// The device pixel at which hatches and patterns start.
BOOL SetBrushOrgEx(HDC dc, int x, int y, POINT* previous);

constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

COLORREF SetTextColor(HDC dc, COLORREF colour);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF colour);
COLORREF GetBkColor(HDC dc);

constexpr int TRANSPARENT = 1;
constexpr int OPAQUE = 2;

/// OPAQUE paints the background colour behind text and into the gaps of hatches and of thin dashed lines.
int SetBkMode(HDC dc, int mode);

constexpr int R2_BLACK = 1;
constexpr int R2_NOT = 6;
constexpr int R2_XORPEN = 7;
constexpr int R2_MASKPEN = 9;
constexpr int R2_NOTXORPEN = 10;
constexpr int R2_NOP = 11;
constexpr int R2_COPYPEN = 13;
constexpr int R2_MERGEPEN = 15;
constexpr int R2_WHITE = 16;

/// How the pen and the brush of shapes mix with what is there. Text, blits and FillRect ignore it.
int SetROP2(HDC dc, int mode);
int GetROP2(HDC dc);

constexpr int ALTERNATE = 1;
constexpr int WINDING = 2;

int SetPolyFillMode(HDC dc, int mode);

constexpr int COLORONCOLOR = 3; ///< Takes the nearest pixel; the default.
constexpr int HALFTONE = 4;     ///< Averages the pixels that shrink into one.

int SetStretchBltMode(HDC dc, int mode);
