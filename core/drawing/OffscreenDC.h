#pragma once

#include "platform/Types.h"

/// A memory context with a bitmap of its own that covers a rectangle and is addressed in that rectangle's coordinates.
/// Nothing is copied back: the owner does that when it needs the pixels.
class OffscreenDC {
public:
    /// A null reference means the screen.
    OffscreenDC(HDC reference, const RECT& rect);
    OffscreenDC(const OffscreenDC&) = delete;
    OffscreenDC& operator=(const OffscreenDC&) = delete;
    ~OffscreenDC() { Release(); }

    /// Deletes bitmap and context before the object ends.
    void Release();

    operator HDC() const { return m_dc; }
    HBITMAP Bitmap() const { return m_bitmap; }
    const RECT& Rect() const { return m_rect; }

private:
    RECT m_rect;
    HDC m_dc;
    HBITMAP m_bitmap;
    HGDIOBJ m_oldBitmap;
};
