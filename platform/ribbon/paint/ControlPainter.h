#pragma once

#include "platform/ribbon/CXTPPaintManager.h"

namespace Platform::Ribbon {

/// Measures and draws one control without a window: as a menu item, as a large button, or in a row.
class ControlPainter {
public:
    ControlPainter(const CXTPPaintManager& paint, HDC dc, const CXTPControl& control);

    SIZE Measure() const;
    void Draw() const;

private:
    struct CaptionLines {
        std::wstring_view first;
        std::wstring_view second;
    };

    SIZE MeasureMenuItem() const;
    SIZE MeasureLarge() const;
    SIZE MeasureInRow() const;

    void DrawMenuItem() const;
    void DrawMenuSign(const RECT& column) const;
    void DrawLarge() const;
    void DrawInRow() const;

    void DrawFace() const;
    void DrawMark(const RECT& rect) const;
    void DrawImage(POINT centre, int side) const;
    void DrawCaption(std::wstring_view text, const RECT& rect, UINT format = 0) const;
    void DrawArrow() const;

    bool HasMark() const;
    bool HasArrow() const;
    UINT FaceState() const;
    int TextWidth(std::wstring_view text) const;
    CaptionLines LargeCaption() const;

    const CXTPPaintManager& m_paint;
    HDC m_dc;
    const CXTPControl& m_control;
    RECT m_rect;
    CXTPImagePtr m_image;
    std::wstring_view m_caption; ///< empty when it is not shown
};

} // namespace Platform::Ribbon
