#pragma once

#include "platform/drawing/Bitmaps.h"

// Copying pixels. Source and target may overlap; what would come from outside the source stays untouched.
// From a monochrome bitmap, 0 bits arrive in the target's text colour and 1 bits in its background colour; into one,
// the source's background colour becomes 1 and all else 0.

constexpr DWORD SRCCOPY = 0x00CC0020;
constexpr DWORD SRCPAINT = 0x00EE0086;
constexpr DWORD SRCAND = 0x008800C6;
constexpr DWORD SRCINVERT = 0x00660046;
constexpr DWORD NOTSRCCOPY = 0x00330008;
constexpr DWORD MERGEPAINT = 0x00BB0226;
constexpr DWORD PATCOPY = 0x00F00021;
constexpr DWORD PATINVERT = 0x005A0049;
constexpr DWORD DSTINVERT = 0x00550009;
constexpr DWORD BLACKNESS = 0x00000042;
constexpr DWORD WHITENESS = 0x00FF0062;

/// Combines the selected brush with the target.
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);

/// SRCCOPY copies the alpha byte too; other operations leave it 0.
BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, DWORD operation);

/// Sizes of opposite signs mirror the picture.
BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, DWORD operation);

constexpr BYTE AC_SRC_OVER = 0;
constexpr BYTE AC_SRC_ALPHA = 1;

struct BLENDFUNCTION {
    BYTE BlendOp;
    BYTE BlendFlags;
    BYTE SourceConstantAlpha;
    BYTE AlphaFormat; ///< AC_SRC_ALPHA: the source has alpha, and its colours are already multiplied by it.
};

BOOL AlphaBlend(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                int sourceHeight, BLENDFUNCTION blend);
