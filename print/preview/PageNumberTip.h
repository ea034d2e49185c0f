#pragma once

#include "platform/Types.h"

#include <string>

/// Tells beside the preview's scroll bar which page a drag has reached.
class PageNumberTip {
public:
    /// It appears at the pointer's height, and stays there until it is hidden.
    void Show(HWND window, int page, int pageCount);
    void Hide(HWND window);

    void Draw(HDC dc) const;

private:
    RECT m_rect{}; ///< Empty while it is hidden.
    std::wstring m_text;
};
