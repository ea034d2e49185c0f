#pragma once

#include "platform/windows/Windows.h"

/// The device context of one WM_PAINT.
class PaintScope {
public:
    explicit PaintScope(HWND window) : m_window(window) { BeginPaint(window, &m_paint); }
    PaintScope(const PaintScope&) = delete;
    PaintScope& operator=(const PaintScope&) = delete;
    ~PaintScope() { EndPaint(m_window, &m_paint); }

    operator HDC() const { return m_paint.hdc; }

private:
    HWND m_window;
    PAINTSTRUCT m_paint{};
};

/// Empty for a window that does not exist.
RECT ClientRectOf(HWND window);
/// On the screen, and in the client area of the window's parent.
RECT WindowRectOf(HWND window);
RECT RectInParent(HWND window);

void MoveWindowTo(HWND window, const RECT& rect);
/// For WM_NCPAINT: the line round a window with WS_BORDER.
void PaintBorder(HWND window, COLORREF colour);

/// Gives a layered window the pixels of a 32-bit bitmap with premultiplied alpha. A null position keeps it in place.
void ShowLayeredBitmap(HWND window, const POINT* position, SIZE size, HBITMAP bitmap);
