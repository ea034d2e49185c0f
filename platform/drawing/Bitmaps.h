#pragma once

#include "platform/Types.h"

#include <string>

// The structures' tags are part of the names by which built plug-ins call functions.

struct tagRGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};
using RGBQUAD = tagRGBQUAD;

struct tagBITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; ///< Positive: the lowest row comes first in memory. Negative: the top row.
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};
using BITMAPINFOHEADER = tagBITMAPINFOHEADER;

struct tagBITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1]; ///< The caller provides room for the whole colour table.
};
using BITMAPINFO = tagBITMAPINFO;

struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel; ///< 32, or 1 for a monochrome bitmap.
    void* bmBits;     ///< Null unless it is a DIB section.
};

constexpr DWORD BI_RGB = 0;
constexpr DWORD BI_BITFIELDS = 3;
constexpr UINT DIB_RGB_COLORS = 0;

// New bitmaps are black. A size of more than 65536 a side or 1 GB fails with ERROR_NOT_ENOUGH_MEMORY.

/// Always a colour bitmap. An empty size gives a single pixel.
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);

/// One plane of 1 or 32 bits. `bits` may be null; its rows run from the top and are padded to two bytes.
HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);

/// A 32-bit bitmap whose pixels (blue, green, red, alpha; rows without padding) the caller may read and write at any
/// time. `dc` may be null, `section` must be. Other depths fail with ERROR_NOT_SUPPORTED.
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT usage, void** bits, HANDLE section, DWORD offset);

// Device-independent bits are read uncompressed at 1, 4, 8, 16, 24 or 32 bits a pixel, in rows padded to four bytes.
// The caller sees to it that the colour table and the bits are as long as the header says.

/// Both return the number of rows copied. Rows are numbered as they lie in `bits`.
int SetDIBits(HDC dc, HBITMAP bitmap, UINT firstRow, UINT rows, const void* bits, const BITMAPINFO* info, UINT usage);

/// Writes 1, 24 or 32 bits a pixel. With null `bits` it only sets biSizeImage, or the whole header if biBitCount is 0.
int GetDIBits(HDC dc, HBITMAP bitmap, UINT firstRow, UINT rows, void* bits, BITMAPINFO* info, UINT usage);

/// The module's RT_BITMAP resource of this name or number; null when there is none.
HBITMAP LoadBitmapW(HINSTANCE module, const wchar_t* name);

constexpr UINT IMAGE_BITMAP = 0;
/// Write an opaque PNG file of the bitmap, or of all that lies under the context. The path is UTF-8.
[[nodiscard]] bool SaveAsPng(HBITMAP bitmap, const std::string& path);
[[nodiscard]] bool SaveAsPng(HDC dc, const std::string& path);
