#include "platform/html/layout/ScrollBar.h"

#include "platform/MulDiv.h"
#include "platform/Rect.h"
#include "platform/html/paint/Painter.h"

namespace Platform::Html {
namespace {

constexpr int kShortestSlider = 16;
constexpr int kSliderInset = 4;
constexpr int kArrowSize = 3;

constexpr Colour kTrackColour{0xF3, 0xF4, 0xF6};
constexpr Colour kSliderColour{0xBD, 0xC3, 0xCA};
constexpr Colour kArrowColour{0x7D, 0x85, 0x8E};

} // namespace

ScrollBar::ScrollBar(const RECT& area, bool vertical, int viewLength, int contentLength, int position)
    : m_area(area), m_vertical(vertical), m_viewLength(viewLength), m_range(std::max(0, contentLength - viewLength)),
      m_position(position), m_length(std::max(0, vertical ? Height(area) : Width(area))),
      m_buttonLength(std::min(kScrollBarWidth, m_length / 3)) {
    const int track = m_length - 2 * m_buttonLength;
    const int proportional = m_range ? MulDiv(track, viewLength, contentLength) : track;
    m_sliderLength = std::clamp(proportional, std::min(kShortestSlider, track / 2), track);
    m_travel = track - m_sliderLength;
    m_sliderStart = m_buttonLength + (m_range ? MulDiv(m_travel, position, m_range) : 0);
}

ScrollBar::Part ScrollBar::PartAt(POINT point) const {
    const int along = Along(point);
    if (along < m_buttonLength)
        return Part::StepBack;
    if (along >= m_length - m_buttonLength)
        return Part::StepForward;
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
    painter.Fill(m_area, kTrackColour);
    if (m_range == 0)
        return;
    const POINT first = At(m_sliderStart, kSliderInset);
    const POINT last = At(m_sliderStart + m_sliderLength, kScrollBarWidth - kSliderInset);
    Radii round;
    round.fill(kScrollBarWidth);
    painter.Fill({first.x, first.y, last.x, last.y}, kSliderColour, round);

    const int middle = (kScrollBarWidth + 1) / 2;
    const int tipDistance = (m_buttonLength - kArrowSize) / 2;
    for (const auto& [tip, inward] : {std::pair(tipDistance, kArrowSize), {m_length - tipDistance, -kArrowSize}})
        painter.Stroke({At(tip + inward, middle - kArrowSize), At(tip, middle), At(tip + inward, middle + kArrowSize)},
                       kArrowColour);
}

} // namespace Platform::Html
