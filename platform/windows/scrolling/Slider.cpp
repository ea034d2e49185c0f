#include "platform/windows/scrolling/Slider.h"

#include "platform/Rect.h"
#include "platform/windows/MessageCodes.h"
#include "platform/windows/controls/Look.h"

#include <cmath>
#include <utility>

namespace Platform {
namespace {

constexpr int kShortestThumb = 24;
constexpr int kThumbInset = 2;

} // namespace

void Slider::Set(const SCROLLINFO& info) {
    if (info.fMask & SIF_RANGE) {
        m_minimum = info.nMin;
        m_maximum = std::max(info.nMin, info.nMax);
    }
    m_showsDisabled |= (info.fMask & SIF_SHOWDISABLED) != 0;
    if (info.fMask & SIF_PAGE)
        m_page = std::max(0, static_cast<int>(info.nPage));
    m_position = std::clamp(info.fMask & SIF_POS ? info.nPos : m_position, m_minimum, LastPosition());
}

void Slider::Get(SCROLLINFO& info) const {
    info = {info.cbSize, info.fMask, m_minimum, m_maximum, static_cast<UINT>(m_page), m_position, m_trackPosition};
}

int Slider::PositionFor(int request, int line) const {
    const auto wanted = [&] {
        switch (request) {
        case SB_LINEUP: return m_position - line;
        case SB_LINEDOWN: return m_position + line;
        case SB_PAGEUP: return m_position - std::max(m_page, line);
        case SB_PAGEDOWN: return m_position + std::max(m_page, line);
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK: return m_trackPosition;
        case SB_TOP: return m_minimum;
        case SB_BOTTOM: return m_maximum;
        default: return m_position;
        }
    };
    return std::clamp(wanted(), m_minimum, LastPosition());
}

UINT Slider::Message() const {
    return m_vertical ? WM_VSCROLL : WM_HSCROLL;
}

WPARAM Slider::Parameter(int request) const {
    return MAKEWPARAM(request, request == SB_THUMBTRACK || request == SB_THUMBPOSITION ? m_trackPosition : 0);
}

void Slider::Paint(HDC dc, const RECT& track, bool hot) const {
    if (!CanScroll() && !m_showsDisabled)
        return;
    const auto [start, length] = Thumb(track);
    const RECT thumb = m_vertical ? RECT{track.left, start, track.right, start + length}
                                  : RECT{start, track.top, start + length, track.bottom};
    const ControlColours colours = GetControlColours();
    FillRoundedRect(dc, Inset(thumb, kThumbInset), kControlRadius,
                    !CanScroll() ? colours.line
                    : m_grip     ? colours.mutedText
                    : hot        ? colours.disabledText
                                 : colours.border);
}

std::optional<int> Slider::Press(const RECT& track, POINT point) {
    if (!CanScroll())
        return std::nullopt;
    const Span thumb = Thumb(track);
    m_pointer = Along(point);
    m_trackPosition = m_position;
    if (m_pointer >= thumb.start && m_pointer < thumb.start + thumb.length)
        m_grip = m_pointer - thumb.start;
    else
        m_paging = m_pointer < thumb.start ? SB_PAGEUP : SB_PAGEDOWN;
    return m_paging;
}

std::optional<int> Slider::Drag(const RECT& track, POINT point) {
    const bool moved = std::exchange(m_pointer, Along(point)) != Along(point);
    const int room = SpanOf(track).length - Thumb(track).length;
    if (!m_grip || !moved || room <= 0)
        return std::nullopt;
    const double share = std::clamp(static_cast<double>(m_pointer - *m_grip - SpanOf(track).start) / room, 0.0, 1.0);
    const int position = m_minimum + static_cast<int>(std::lround(share * (LastPosition() - m_minimum)));
    return std::exchange(m_trackPosition, position) != position ? std::optional(SB_THUMBTRACK) : std::nullopt;
}

std::optional<int> Slider::Repeat(const RECT& track) const {
    const Span thumb = Thumb(track);
    const bool reached = m_paging == SB_PAGEUP ? m_pointer >= thumb.start : m_pointer < thumb.start + thumb.length;
    return reached ? std::nullopt : m_paging;
}

std::optional<int> Slider::Release() {
    m_paging.reset();
    return std::exchange(m_grip, std::nullopt) ? std::optional(SB_THUMBPOSITION) : std::nullopt;
}

int Slider::LastPosition() const {
    return std::max(m_minimum, m_maximum - std::max(m_page - 1, 0));
}

Slider::Span Slider::SpanOf(const RECT& track) const {
    return m_vertical ? Span{track.top, Height(track)} : Span{track.left, Width(track)};
}

Slider::Span Slider::Thumb(const RECT& track) const {
    const Span whole = SpanOf(track);
    if (!CanScroll())
        return whole;
    const double shown = m_page / (m_maximum - m_minimum + 1.0);
    const int length = std::min(whole.length, std::max(kShortestThumb, static_cast<int>(shown * whole.length)));
    const double share =
        static_cast<double>((m_grip ? m_trackPosition : m_position) - m_minimum) / (LastPosition() - m_minimum);
    return {whole.start + static_cast<int>(std::lround(std::clamp(share, 0.0, 1.0) * (whole.length - length))), length};
}

} // namespace Platform
