#pragma once

#include "platform/Types.h"

// Pens, brushes, and what all drawing objects have in common. Making, selecting and deleting them is cheap.

constexpr int PS_SOLID = 0;
constexpr int PS_DASH = 1;
constexpr int PS_DOT = 2;
constexpr int PS_DASHDOT = 3;
constexpr int PS_DASHDOTDOT = 4;
constexpr int PS_NULL = 5;
constexpr int PS_INSIDEFRAME = 6;

struct LOGPEN {
    UINT lopnStyle;
    POINT lopnWidth; ///< Only x counts.
    COLORREF lopnColor;
};

/// Width 0 is one pixel. Wider pens have round ends and joins, and keep their dashes. An unknown style is solid.
HPEN CreatePen(int style, int width, COLORREF colour);
HPEN CreatePenIndirect(const LOGPEN* pen);

constexpr int BS_SOLID = 0;
constexpr int BS_NULL = 1;
constexpr int BS_HOLLOW = BS_NULL;
constexpr int BS_HATCHED = 2;
constexpr int BS_PATTERN = 3;

constexpr int HS_HORIZONTAL = 0;
constexpr int HS_VERTICAL = 1;
constexpr int HS_FDIAGONAL = 2;
constexpr int HS_BDIAGONAL = 3;
constexpr int HS_CROSS = 4;
constexpr int HS_DIAGCROSS = 5;

struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;
    LONG_PTR lbHatch; ///< An HS_ number, or the HBITMAP of a BS_PATTERN brush.
};

HBRUSH CreateSolidBrush(COLORREF colour);

/// The gaps take the background colour in OPAQUE mode and stay untouched otherwise.
HBRUSH CreateHatchBrush(int hatch, COLORREF colour);

/// Repeats a copy of the bitmap. A monochrome one paints its 0 bits in the text colour and its 1 bits in the
/// background colour, whatever the background mode.
HBRUSH CreatePatternBrush(HBITMAP bitmap);

/// Null for an unknown style or hatch.
HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);

constexpr int WHITE_BRUSH = 0;
constexpr int LTGRAY_BRUSH = 1;
constexpr int GRAY_BRUSH = 2;
constexpr int DKGRAY_BRUSH = 3;
constexpr int BLACK_BRUSH = 4;
constexpr int NULL_BRUSH = 5;
constexpr int HOLLOW_BRUSH = NULL_BRUSH;
constexpr int WHITE_PEN = 6;
constexpr int BLACK_PEN = 7;
constexpr int NULL_PEN = 8;
constexpr int SYSTEM_FONT = 13;
constexpr int DEFAULT_GUI_FONT = 17;

/// Stock objects live for ever: deleting one succeeds and changes nothing.
HGDIOBJ GetStockObject(int number);

/// Selects a pen, brush, font or (into a memory context) bitmap and returns the one it replaces; null on failure.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);

/// A context in which the object is still selected goes on drawing with it.
BOOL DeleteObject(HGDIOBJ object);

constexpr UINT OBJ_PEN = 1;
constexpr UINT OBJ_BRUSH = 2;
constexpr UINT OBJ_FONT = 6;
constexpr UINT OBJ_BITMAP = 7;

HGDIOBJ GetCurrentObject(HDC dc, UINT type);

/// Fills the object's LOGPEN, LOGBRUSH, LOGFONTW or BITMAP and returns its size; 0 when the buffer is too small.
/// A null buffer only asks for the size.
int GetObjectW(HGDIOBJ object, int size, void* buffer);
