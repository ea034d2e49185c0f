#pragma once

#include "platform/ribbon/CXTPControl.h"

namespace Platform {
class WindowWatch;
}

/// A control that hosts a window. While the control is shown the window is a child of its bar, and otherwise hidden
/// under the parent that it was made with. The control follows the window's focus, and the window the control's
/// enabled state. A copy has no window until the derived class's Copy gives it one.
class CXTPControlCustom : public CXTPControl {
public:
    CXTPControlCustom();
    ~CXTPControlCustom() override;

    /// The child window stays the caller's, who may destroy it at any time; null lets go of it. `focusWindow` is the
    /// descendant that takes the keyboard, when that is not the window itself. Without a width or height of its own
    /// the control takes the window's, with the borders.
    void SetHostedWindow(HWND window, HWND focusWindow = nullptr);
    HWND GetHostedWindow() const override;

    /// The room between the control's edges and the window, on each side.
    void SetBorders(const RECT& borders);

    bool IsFocused() const override;

    /// Gaining it focuses the window and selects the control; losing it gives the focus back to where it came from.
    void SetFocused(bool focused) override;

    CXTPControlPtr Clone(bool recursive = false) const override { return CloneAs<CXTPControlCustom>(recursive); }
    void Copy(const CXTPControl& source, bool recursive) override;
    void SetEnabled(bool enabled) override;
    void OnClick(std::optional<POINT> point) override;

    /// Tab and Esc are the bar's, all other keys the window's.
    KeyResult OnHookKeyDown(UINT key, LPARAM keyData) override;
    bool OnSetSelected(bool selected) override;
    SIZE GetSize(HDC dc) const override;
    void SetRect(const RECT& rect) override;

    /// Draws nothing: the borders are the derived class's, see CXTPPaintManager::DrawFieldFrame.
    void Draw(HDC dc) const override;

protected:
    /// Where the window goes, in the bar's client area.
    virtual RECT GetHostedRect() const;

    /// The focus has come, or has gone, by whichever way.
    virtual void OnFocusChanged(bool focused);

private:
    void TakeFocus();
    void GiveUpFocus();
    void PlaceWindow();
    void ParkWindow();
    void OnWindowMessage(UINT message, WPARAM wParam);

    HWND m_window = nullptr;
    HWND m_focusWindow = nullptr;
    HWND m_home = nullptr;
    SIZE m_windowSize{};
    RECT m_borders{};
    bool m_focused = false;
    std::unique_ptr<Platform::WindowWatch> m_watch;
};
