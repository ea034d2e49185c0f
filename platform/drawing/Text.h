#pragma once

#include "platform/drawing/Drawing.h"

// Fonts and text. Letters are antialiased, kerned, and spaced as they were designed, to a fraction of a pixel: so
// measure a text whole, not in pieces. Their pictures are cached by font and angle: making a font for each letter is
// cheap.

constexpr int LF_FACESIZE = 32;

constexpr int FW_DONTCARE = 0;
constexpr int FW_NORMAL = 400;
constexpr int FW_SEMIBOLD = 600;
constexpr int FW_BOLD = 700;

constexpr BYTE ANSI_CHARSET = 0;
constexpr BYTE DEFAULT_CHARSET = 1;
constexpr BYTE RUSSIAN_CHARSET = 204;

/// For text that is set letter by letter: each is fitted to a whole number of pixels and none is kerned, so the width
/// of a text is the sum of its letters' widths.
constexpr BYTE ANTIALIASED_QUALITY = 4;

/// Orientation, character set, precisions and pitch are kept but change nothing, nor does any other quality.
struct LOGFONTW {
    LONG lfHeight;     ///< Pixels: the line's height, or when negative the em's. 0 is a default size.
    LONG lfWidth;      ///< The average letter's width; 0 keeps the font's proportions.
    LONG lfEscapement; ///< Tenths of a degree, counter-clockwise.
    LONG lfOrientation;
    LONG lfWeight;
    BYTE lfItalic;
    BYTE lfUnderline;
    BYTE lfStrikeOut;
    BYTE lfCharSet;
    BYTE lfOutPrecision;
    BYTE lfClipPrecision;
    BYTE lfQuality;
    BYTE lfPitchAndFamily;
    wchar_t lfFaceName[LF_FACESIZE];
};

/// A face that is not installed gives a similar one. An em is at most 1024 pixels.
HFONT CreateFontIndirectW(const LOGFONTW* font);

struct TEXTMETRICW {
    LONG tmHeight;
    LONG tmAscent;
    LONG tmDescent;
    LONG tmInternalLeading;
    LONG tmExternalLeading;
    LONG tmAveCharWidth;
    LONG tmMaxCharWidth;
    LONG tmWeight;
    BYTE tmItalic;
    BYTE tmUnderlined;
    BYTE tmStruckOut;
};

BOOL GetTextMetricsW(HDC dc, TEXTMETRICW* metrics);

/// The size of one line, as if the font had no escapement.
BOOL GetTextExtentPoint32W(HDC dc, const wchar_t* text, int length, SIZE* size);

constexpr UINT TA_LEFT = 0;
constexpr UINT TA_RIGHT = 2;
constexpr UINT TA_CENTER = 6;
constexpr UINT TA_TOP = 0;
constexpr UINT TA_BOTTOM = 8;
constexpr UINT TA_BASELINE = 24;

/// Which point of the text TextOutW places; returns the previous alignment.
UINT SetTextAlign(HDC dc, UINT align);

constexpr UINT ETO_OPAQUE = 2;
constexpr UINT ETO_CLIPPED = 4;

BOOL TextOutW(HDC dc, int x, int y, const wchar_t* text, int length);

/// `rect` and `advances` (one for each element of the text) may be null.
BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* rect, const wchar_t* text, UINT length,
                 const int* advances);

constexpr UINT DT_LEFT = 0;
constexpr UINT DT_TOP = 0;
constexpr UINT DT_CENTER = 0x1;
constexpr UINT DT_RIGHT = 0x2;
constexpr UINT DT_VCENTER = 0x4; ///< Only with DT_SINGLELINE, as is DT_BOTTOM.
constexpr UINT DT_BOTTOM = 0x8;
constexpr UINT DT_WORDBREAK = 0x10;
constexpr UINT DT_SINGLELINE = 0x20;
constexpr UINT DT_EXPANDTABS = 0x40;
constexpr UINT DT_NOCLIP = 0x100;
constexpr UINT DT_CALCRECT = 0x400;     ///< Draws nothing; moves the right and bottom edges to fit the text.
constexpr UINT DT_NOPREFIX = 0x800;     ///< Without it "&" underlines the next letter and "&&" is one "&".
constexpr UINT DT_EDITCONTROL = 0x2000; ///< Breaks words longer than a line, and leaves out a last line that is cut.
constexpr UINT DT_END_ELLIPSIS = 0x8000;
constexpr UINT DT_HIDEPREFIX = 0x100000;

/// A length of -1 means up to the terminator. Returns how far below the rectangle's top the text ends; 0 on failure.
int DrawTextW(HDC dc, const wchar_t* text, int length, RECT* rect, UINT format);
