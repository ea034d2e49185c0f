#pragma once

#include "platform/windows/WindowObject.h"

class fipWinImage;

/// Lays a translucent picture over a top-level window of this thread, corner on corner, and keeps it there while that
/// is moved, hidden, minimised and shown. The mouse goes through it. Either may end before the other.
class CShadowBorderWnd final : private WindowObject {
public:
    static constexpr const wchar_t* kClassName = L"CShadowBorderWnd";

    CShadowBorderWnd(HWND target, const fipWinImage& picture);

private:
    /// The target's messages.
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void UpdateVisibility() const;

    WindowObject m_overlay;
};
