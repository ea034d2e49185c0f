#pragma once

#include "platform/drawing/Bitmaps.h"
#include "platform/drawing/Icons.h"

// Lists of pictures of one size with transparent parts. A list is changed by one thread at a time.

using HIMAGELIST = struct ImageListHandle*;

constexpr UINT ILC_MASK = 0x01;
constexpr UINT ILC_COLOR32 = 0x20; ///< Pictures that have an alpha channel keep it.
constexpr UINT ILC_COLORDDB = 0xFE;

constexpr UINT ILD_NORMAL = 0;
constexpr UINT ILD_TRANSPARENT = 1;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int initial, int grow);
BOOL ImageList_Destroy(HIMAGELIST list);

/// Both cut the bitmap into pictures from left to right, copy them, and return the index of the first; -1 on failure.
/// In a list with ILC_MASK the white parts of `mask`, which may be null, or the pixels of one colour are transparent.
int ImageList_Add(HIMAGELIST list, HBITMAP bitmap, HBITMAP mask);
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF transparent);

constexpr COLORREF CLR_DEFAULT = 0xFF000000;
constexpr UINT LR_CREATEDIBSECTION = 0x2000; ///< always in effect

/// A new list of the module's RT_BITMAP resource, cut into pictures of that width. The pixels of the colour are
/// transparent; CLR_DEFAULT means that of the upper left one. Null when there is no such resource.
HIMAGELIST ImageList_LoadImageW(HINSTANCE module, const wchar_t* name, int width, int grow, COLORREF transparent,
                                UINT type, UINT flags);

BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);

/// Lists have no background colour, so both styles leave the transparent parts untouched.
BOOL ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT style);

/// A new icon, the caller's; null when there is no such picture.
HICON ImageList_GetIcon(HIMAGELIST list, int index, UINT style);
