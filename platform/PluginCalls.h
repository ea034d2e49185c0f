#pragma once

#include "platform/Types.h"

// What only plug-ins call. A built one is refused as a whole when a single function is missing, so these stay, though
// nothing here uses them but tests. The plug-in kit's headers all include this one.

struct tagBITMAPINFOHEADER;
struct tagBITMAPINFO;

// Pictures

constexpr DWORD CBM_INIT = 4;
constexpr UINT LR_COPYDELETEORG = 8;

/// With CBM_INIT it gets the device-independent bits (platform/drawing/Bitmaps.h).
HBITMAP CreateDIBitmap(HDC dc, const tagBITMAPINFOHEADER* header, DWORD init, const void* bits,
                       const tagBITMAPINFO* info, UINT usage);

/// A copy of the bitmap, stretched by the nearest pixel; a width or height of 0 keeps the bitmap's own.
HANDLE CopyImage(HANDLE bitmap, UINT type, int width, int height, UINT flags);

/// `sourceY` counts from the lowest row of a bottom-up picture. Returns the picture's height, 0 on failure.
int StretchDIBits(HDC dc, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth,
                  int sourceHeight, const void* bits, const tagBITMAPINFO* info, UINT usage, DWORD operation);

/// Leaves out the source pixels of one colour.
BOOL TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int sourceX, int sourceY, int sourceWidth,
                    int sourceHeight, COLORREF transparent);

int ImageList_GetImageCount(struct ImageListHandle* list);

namespace Platform {
/// False for a picture of an icon file that can't be read.
bool HasSaneIconBitmap(std::span<const BYTE> iconFile, std::size_t page = 0);
} // namespace Platform

// Regions

constexpr int RGN_OR = 2;
constexpr int RGN_XOR = 3;

/// Regions are deleted with DeleteObject.
HRGN CreateRectRgn(int left, int top, int right, int bottom);
HRGN CreateRectRgnIndirect(const RECT* rect);

/// The pixels that Polygon would fill in this mode, as far as they lie within 32767 of the origin.
HRGN CreatePolygonRgn(const POINT* points, int count, int fillMode);

/// `result` may be one of the operands; RGN_COPY ignores `b`.
int CombineRgn(HRGN result, HRGN a, HRGN b, int mode);
int GetRgnBox(HRGN region, RECT* box);
BOOL PtInRegion(HRGN region, int x, int y);
int SelectClipRgn(HDC dc, HRGN region);

// Device contexts. A logical point lands on the device pixel
//     (point - window origin) * viewport extent / window extent + viewport origin.
// `previous` may be null.

int GetBkMode(HDC dc);

/// The extents count. While they differ, drawing is smoothed, and the context is no source for blits.
constexpr int MM_ANISOTROPIC = 8;

/// Returns the mode that it replaces, 0 on failure. MM_TEXT sets both extents to 1.
int SetMapMode(HDC dc, int mode);

BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* previous);

/// Extents are positive. They stay as they are in MM_TEXT.
BOOL SetWindowExtEx(HDC dc, int width, int height, SIZE* previous);
BOOL SetViewportExtEx(HDC dc, int width, int height, SIZE* previous);

/// Moves the window's children by that much, and invalidates the client area.
BOOL ScrollWindow(HWND window, int dx, int dy);

namespace Platform {
/// WorkAreaOf (platform/windows/Desktop.h) for a point. Older programs have it too.
RECT PopupLimits(POINT point);
} // namespace Platform

// Files, handles and resources

constexpr DWORD FILE_BEGIN = 0;
constexpr DWORD FILE_CURRENT = 1;
constexpr DWORD FILE_END = 2;
constexpr DWORD INVALID_SET_FILE_POINTER = 0xFFFFFFFF;

DWORD SetFilePointer(HANDLE file, LONG distance, LONG* distanceHigh, DWORD origin);

constexpr DWORD EVENT_MODIFY_STATE = 0x0002;

HANDLE OpenEventW(DWORD access, BOOL inherit, const wchar_t* name);

/// Stands for the calling process; needs no closing.
HANDLE GetCurrentProcess();

constexpr DWORD DUPLICATE_SAME_ACCESS = 2;

/// A second handle of the same object, within this process and with the same access.
BOOL DuplicateHandle(HANDLE sourceProcess, HANDLE source, HANDLE targetProcess, HANDLE* target, DWORD access,
                     BOOL inherit, DWORD options);

using HRSRC = const struct ResourceHandle*;

inline bool IS_INTRESOURCE(const wchar_t* name) {
    return reinterpret_cast<UINT_PTR>(name) <= 0xFFFF;
}

/// Null when there is none. Platform::ResourceBytes (platform/programs/Resources.h) does all three.
HRSRC FindResourceW(HMODULE module, const wchar_t* name, const wchar_t* type);
DWORD SizeofResource(HMODULE module, HRSRC resource);
const void* LoadResource(HMODULE module, HRSRC resource);
