#pragma once

#include "platform/Types.h"

namespace Platform::Html {

class Painter;

/// As SM_CXVSCROLL, which owners add to the widths they measure.
constexpr int kScrollBarWidth = 10;

/// The geometry and look of one scroll bar: a round slider without arrows, as on a window.
class ScrollBar {
public:
    enum class Part { PageBack, Slider, PageForward };

    ScrollBar(const RECT& area, bool vertical, int viewLength, int contentLength, int position);

    bool IsVertical() const { return m_vertical; }
    const RECT& Area() const { return m_area; }
    int Position() const { return m_position; }
    int ViewLength() const { return m_viewLength; }

    /// For a point on the bar.
    Part PartAt(POINT point) const;

    /// How far the content moves when the slider is dragged from one point to another.
    int DraggedBy(POINT from, POINT to) const;

    void Draw(Painter& painter) const;

private:
    int Along(POINT point) const { return m_vertical ? point.y - m_area.top : point.x - m_area.left; }
    POINT At(int along, int across) const;

    RECT m_area;
    bool m_vertical;
    int m_viewLength;
    int m_range;
    int m_position;
    int m_sliderLength;
    int m_travel;
    int m_sliderStart;
};

} // namespace Platform::Html
