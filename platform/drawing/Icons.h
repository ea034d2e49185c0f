#pragma once

#include "platform/Types.h"

/// A cursor is an icon with a hot spot.
using HICON = HCURSOR;

struct ICONINFO {
    BOOL fIcon; ///< FALSE for a cursor.
    DWORD xHotspot;
    DWORD yHotspot;
    HBITMAP hbmMask;  ///< White where the icon is transparent. It counts only when every alpha of hbmColor is 0.
    HBITMAP hbmColor; ///< Its colours are not multiplied by their alpha.
};

/// Copies the bitmaps; the mask may be null.
HICON CreateIconIndirect(const ICONINFO* info);
BOOL DestroyIcon(HICON icon);

/// The caller deletes both bitmaps.
BOOL GetIconInfo(HICON icon, ICONINFO* info);

constexpr UINT DI_NORMAL = 3;

/// A width or height of 0 means the icon's own. `background` may be null.
BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT step, HBRUSH background, UINT flags);
