#pragma once

#include "platform/windows/WindowParts.h"

#include <memory>

class fipWinImage;

/// A row of picture buttons without a window: its owner paints it and asks it about the mouse.
class IconButtonStrip {
public:
    struct Button {
        int id;       ///< Also the number of its "PNG" resource of 16 by 16 pixels.
        UINT toolTip; ///< The number of its text, or 0.
    };

    explicit IconButtonStrip(const std::vector<Button>& buttons);
    ~IconButtonStrip();
    IconButtonStrip(const IconButtonStrip&) = delete;
    IconButtonStrip& operator=(const IconButtonStrip&) = delete;

    SIZE GetSize() const;
    /// Places the strip in its owner's client area; only the first call counts.
    void Layout(HWND owner, POINT corner);
    void Draw(HDC dc) const;

    /// The button at a point of the owner, or 0.
    int HitTest(POINT point) const;
    /// False, leaving the cursor alone, where there is no button.
    bool SetCursorIfOverButton(POINT point) const;

    /// For the owner's answer to WM_GETPARTS.
    void AddParts(WindowParts& parts) const;

private:
    struct ShownButton : Button {
        std::shared_ptr<fipWinImage> image;
        RECT rect{};
    };

    std::vector<ShownButton> m_buttons;
    HWND m_toolTip = nullptr;
};
