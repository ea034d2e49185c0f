#include "platform/html/layout/ScrollBar.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/html/paint/Painter.h"
#include "platform/windows/Skin.h"

namespace Platform::Html {
namespace {

constexpr int kShortestSlider = 24;
constexpr int kSliderInset = 2;

} // namespace

ScrollBar::ScrollBar(const RECT& area, bool vertical, int viewLength, int contentLength, int position)
    : m_area(area), m_vertical(vertical), m_viewLength(viewLength), m_range(std::max(0, contentLength - viewLength)),
      m_position(position) {
    const int track = std::max(0, vertical ? Height(area) : Width(area));
    const int proportional = m_range ? MulDiv(track, viewLength, contentLength) : track;
    m_sliderLength = std::clamp(proportional, std::min(kShortestSlider, track / 2), track);
    m_travel = track - m_sliderLength;
    m_sliderStart = m_range ? MulDiv(m_travel, position, m_range) : 0;
}

ScrollBar::Part ScrollBar::PartAt(POINT point) const {
    const int along = Along(point);
    if (along < m_sliderStart)
        return Part::PageBack;
    return along < m_sliderStart + m_sliderLength ? Part::Slider : Part::PageForward;
}

int ScrollBar::DraggedBy(POINT from, POINT to) const {
    return m_travel ? MulDiv(std::clamp(Along(to) - Along(from), -m_travel, m_travel), m_range, m_travel) : 0;
}

POINT ScrollBar::At(int along, int across) const {
    return m_vertical ? POINT{m_area.left + across, m_area.top + along}
                      : POINT{m_area.left + along, m_area.top + across};
}

void ScrollBar::Draw(Painter& painter) const {
    if (m_range == 0)
        return;
    const POINT first = At(m_sliderStart + kSliderInset, kSliderInset);
    const POINT last = At(m_sliderStart + m_sliderLength - kSliderInset, kScrollBarWidth - kSliderInset);
    const COLORREF colour = GetControlColours().border;
    Radii round;
    round.fill(kScrollBarWidth);
    painter.Fill({first.x, first.y, last.x, last.y}, {GetRValue(colour), GetGValue(colour), GetBValue(colour)}, round);
}

} // namespace Platform::Html
