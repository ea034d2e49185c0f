#pragma once

#include "platform/windows/ScrollBars.h"

#include <optional>

namespace Platform {

/// A held button repeats its work after the first of these times, at the second one's pace.
constexpr UINT kRepeatDelay = 400;
constexpr UINT kRepeatInterval = 50;

/// The range, the look and the mouse handling of a scroll bar, wherever it stands. `track` is the bar's rectangle, in
/// the coordinates of the points. The mouse calls answer what to ask of the bar's window.
class Slider {
public:
    explicit Slider(bool vertical) : m_vertical(vertical) {}

    void Set(const SCROLLINFO& info);
    void Get(SCROLLINFO& info) const;
    int Position() const { return m_position; }
    bool CanScroll() const { return LastPosition() > m_minimum; }
    int PositionFor(int request, int line) const;

    /// WM_VSCROLL or WM_HSCROLL, and its wParam.
    UINT Message() const;
    WPARAM Parameter(int request) const;

    void Paint(HDC dc, const RECT& track, bool hot) const;

    std::optional<int> Press(const RECT& track, POINT point);
    std::optional<int> Drag(const RECT& track, POINT point);

    /// Pages on until the thumb has reached the pointer.
    std::optional<int> Repeat(const RECT& track) const;
    std::optional<int> Release();

private:
    struct Span {
        int start;
        int length;
    };

    int LastPosition() const;
    int Along(POINT point) const { return m_vertical ? point.y : point.x; }
    Span SpanOf(const RECT& track) const;
    Span Thumb(const RECT& track) const;

    bool m_vertical;
    bool m_showsDisabled = false;
    int m_minimum = 0;
    int m_maximum = 0;
    int m_page = 0;
    int m_position = 0;
    int m_trackPosition = 0;
    int m_pointer = 0;
    std::optional<int> m_grip;   ///< Where in the thumb it is held.
    std::optional<int> m_paging; ///< The request of a press beside the thumb.
};

} // namespace Platform
