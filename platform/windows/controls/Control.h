#pragma once

#include "platform/windows/tree/Window.h"

namespace Platform {

/// The state and behaviour behind a window of one of the layer's own classes. The window owns it. A new control
/// derives from this, and has its class listed in tree/Lifetime.cpp.
class Control {
public:
    explicit Control(HWND window);
    virtual ~Control() = default;

    /// Keeps the font, paints, and repaints when text, focus or enabling change.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

protected:
    /// The control's font is selected.
    virtual void Paint(HDC dc, const RECT& client) = 0;

    /// With the brush that the parent gives for the WM_CTLCOLOR message.
    void PaintBackground(HDC dc, const RECT& client, UINT question) const;

    DWORD Style() const;
    COLORREF TextColour(COLORREF whenEnabled) const;
    void Repaint() const;

    const HWND m_window;

private:
    void OnPaint();

    HFONT m_font;
};

/// Null when the window is gone or has none.
std::shared_ptr<Control> FindControl(HWND window);
void AttachControl(HWND window, std::shared_ptr<Control> control);

/// Hands the message to the window's control, which lives until the call returns even if the window does not.
LRESULT CallControl(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

template <class T>
LRESULT ControlProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE)
        AttachControl(window, std::make_shared<T>(window));
    return CallControl(window, message, wParam, lParam);
}

WindowClass ButtonClass();
WindowClass StaticClass();

} // namespace Platform
