#pragma once

#include "platform/windows/Controls.h"
#include "platform/windows/Dialogs.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Window.h"

namespace Platform {

/// The state and behaviour behind a window of one of the layer's own classes. The window owns it. A new control
/// derives from this, and has its class listed in ControlClasses.cpp. Whoever is told of an event may destroy the
/// window; the control lives until its handler returns.
class Control {
public:
    explicit Control(HWND window);
    virtual ~Control() = default;

    /// Keeps the font, paints, and repaints when text, focus, enabling or hovering change.
    virtual LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam);

    /// Of a field, and so of the inside of its border and of its scroll bars.
    virtual COLORREF Background() const;

protected:
    /// The control's font is selected.
    virtual void Paint(HDC dc, const RECT& client) = 0;

    /// With the brush that the parent gives for the WM_CTLCOLOR message.
    void PaintBackground(HDC dc, const RECT& client, UINT question) const;

    /// Lets the parent draw an owner-drawn control or item. The state gets ODS_DISABLED when that holds.
    void AskParentToDraw(HDC dc, const RECT& rect, UINT state, int item = 0, UINT_PTR data = 0) const;

    LRESULT TellParent(UINT message, WPARAM wParam, LPARAM lParam) const;
    void SendCommand(int event) const;

    /// Fills the header in.
    LRESULT SendNotify(UINT code, NMHDR& header) const;
    LRESULT SendNotify(UINT code) const;

    DWORD Style() const;
    RECT Client() const;
    bool IsEnabled() const;
    bool HasFocus() const;
    Mood CurrentMood() const;
    COLORREF TextColour(COLORREF whenEnabled) const;

    HFONT Font() const { return m_font; }
    int TextWidth(std::wstring_view text) const;
    int LineHeight() const { return m_lineHeight; }

    void Repaint() const;
    void LetGoOfMouse() const;

    /// Sets a member that shows, and repaints when that changes it.
    template <class T>
    void Show(T& member, const T& value) {
        if (std::exchange(member, value) != value)
            Repaint();
    }

    const HWND m_window;

private:
    void SetFont(HFONT font);
    void OnMouseMove(POINT point);
    void OnPaint();
    void PaintInto(HDC dc);

    HFONT m_font = nullptr;
    int m_lineHeight = 0;
    bool m_hot = false;
};

/// Sends to the objects that have subclassed the control and then, unless they answer, to its parent.
LRESULT TellParentOf(HWND control, UINT message, WPARAM wParam, LPARAM lParam);

/// Never null.
HBRUSH AskParentForBrush(HWND control, HDC dc, UINT question);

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

/// What a message's parameter points to.
template <class T>
T& Pointee(LPARAM parameter) {
    return *reinterpret_cast<T*>(parameter);
}

/// Empty for null.
std::wstring TextAt(LPARAM parameter);

} // namespace Platform
