#pragma once

#include "core/drawing/OffscreenDC.h"
#include "map/engine/device/GdiObject.h"

#include <span>

class fipWinImage;

/// The one bitmap that is all of a borderless dialog but its controls.
class SplashFace {
public:
    explicit SplashFace(SIZE size) : m_pixels(nullptr, {0, 0, size.cx, size.cy}) {}

    const RECT& Rect() const { return m_pixels.Rect(); }

    /// Gives the dialog the face's size, in the middle of the desktop.
    void CenterWindowOnDesktop(HWND dialog) const;
    void Paint(HDC dc) const;

    /// The answer to a control's WM_CTLCOLOR message that makes the face its background.
    HBRUSH GetBrushBehind(HWND control, HDC dc);

protected:
    /// The colour at a share of the face's height, from 0 to 1. Two stops at one position make an edge.
    struct GradientStop {
        double position;
        COLORREF colour;
    };

    HDC Dc() const { return m_pixels; }
    void FillVerticalGradient(std::span<const GradientStop> stops) const;
    /// A line along the inside of the rectangle.
    void DrawFrame(const RECT& rect) const;
    /// On white, stretched to the rectangle, with a line around it. A null picture leaves only the line.
    void DrawFramedPicture(const fipWinImage* picture, const RECT& rect) const;

private:
    OffscreenDC m_pixels;
    jqMap::GdiObject m_brush;
};

/// From the theme's section for the start-up and shut-down dialogs.
COLORREF GetSplashColour(const wchar_t* key);

/// The height is that of the letters' em.
jqMap::GdiObject MakeSplashFont(const wchar_t* face, int height, int weight, bool underlined = false);
