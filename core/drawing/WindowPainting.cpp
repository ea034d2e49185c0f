#include "core/drawing/WindowPainting.h"

#include "platform/drawing/Drawing.h"

RECT ClientRectOf(HWND window) {
    RECT rect{};
    GetClientRect(window, &rect);
    return rect;
}

RECT WindowRectOf(HWND window) {
    RECT rect{};
    GetWindowRect(window, &rect);
    return rect;
}

RECT RectInParent(HWND window) {
    RECT rect = WindowRectOf(window);
    MapWindowRect(nullptr, GetParent(window), &rect);
    return rect;
}

void MoveWindowTo(HWND window, const RECT& rect) {
    MoveWindow(window, rect.left, rect.top, std::max<LONG>(Width(rect), 0), std::max<LONG>(Height(rect), 0), TRUE);
}

void PaintBorder(HWND window, COLORREF colour) {
    const RECT rect = WindowRectOf(window);
    const RECT edge{0, 0, Width(rect), Height(rect)};
    const HDC dc = GetWindowDC(window);
    const HBRUSH brush = CreateSolidBrush(colour);
    FrameRect(dc, &edge, brush);
    DeleteObject(brush);
    ReleaseDC(window, dc);
}

void ShowLayeredBitmap(HWND window, const POINT* position, SIZE size, HBITMAP bitmap) {
    const HDC source = CreateCompatibleDC(nullptr);
    SelectObject(source, bitmap);
    UpdateLayeredWindow(window, position, size, source);
    DeleteDC(source);
}
