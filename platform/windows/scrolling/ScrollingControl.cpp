#include "platform/windows/scrolling/ScrollingControl.h"

#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"

namespace Platform {
namespace {

constexpr int kRowsPerNotch = 3;

} // namespace

LRESULT ScrollingControl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE: UpdateBars(); break;
    case WM_VSCROLL: OnBar(SB_VERT, LOWORD(wParam)); break;
    case WM_HSCROLL: OnBar(SB_HORZ, LOWORD(wParam)); break;
    case WM_MOUSEWHEEL:
        if (ScrollBy(GET_WHEEL_DELTA_WPARAM(wParam) * kRowsPerNotch * RowHeight() / WHEEL_DELTA))
            return 0;
        break;
    case WM_SWIPE:
        if (ScrollBy(GET_WHEEL_DELTA_WPARAM(wParam)))
            return TRUE;
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void ScrollingControl::SetContentSize(SIZE size) {
    m_content = size;
    UpdateBars();
    Repaint();
}

void ScrollingControl::ScrollTo(POINT offset) {
    const RECT client = Client();
    Show(m_offset, POINT{std::clamp(offset.x, 0, std::max(0, m_content.cx - client.right)),
                         std::clamp(offset.y, 0, std::max(0, m_content.cy - client.bottom))});
    if (WantedBars() == Bars::Never)
        return;
    SetScrollPos(m_window, SB_HORZ, m_offset.x, TRUE);
    SetScrollPos(m_window, SB_VERT, m_offset.y, TRUE);
}

void ScrollingControl::Reveal(int top, int bottom) {
    ScrollTo({m_offset.x, std::min(top, std::max(m_offset.y, bottom - Client().bottom))});
}

std::optional<int> ScrollingControl::RowAfterKey(WPARAM key, int row, int count) const {
    const int page = std::max(1, Client().bottom / RowHeight() - 1);
    const std::pair<WPARAM, int> targets[] = {{VK_UP, row - 1},      {VK_DOWN, row + 1}, {VK_PRIOR, row - page},
                                              {VK_NEXT, row + page}, {VK_HOME, 0},       {VK_END, count - 1}};
    for (const auto& [candidate, target] : targets)
        if (candidate == key && count > 0)
            return std::clamp(target, 0, count - 1);
    return std::nullopt;
}

/// Which bars are needed is settled from the room without any, so that two bars never keep each other alive.
void ScrollingControl::UpdateBars() {
    if (WantedBars() != Bars::Never) {
        const bool always = WantedBars() == Bars::AlwaysVertical;
        SIZE room{Client().right + (Style() & WS_VSCROLL ? kScrollBarWidth : 0),
                  Client().bottom + (Style() & WS_HSCROLL ? kScrollBarWidth : 0)};
        const bool tooHigh = always || m_content.cy > room.cy;
        const bool horizontal = m_content.cx > room.cx - (tooHigh ? kScrollBarWidth : 0);
        room.cy -= horizontal ? kScrollBarWidth : 0;
        room.cx -= always || m_content.cy > room.cy ? kScrollBarWidth : 0;

        const auto set = [&](int bar, int content, int page, UINT flags) {
            const SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE | flags, 0, content - 1,
                                  static_cast<UINT>(std::max(page, 1))};
            SetScrollInfo(m_window, bar, &info, TRUE);
        };
        set(SB_HORZ, m_content.cx, room.cx, 0);
        set(SB_VERT, m_content.cy, room.cy, always ? SIF_DISABLENOSCROLL : 0);
    }
    ScrollTo(m_offset);
}

void ScrollingControl::OnBar(int bar, int request) {
    if (WantedBars() == Bars::Never)
        return;
    const int position = RequestedScrollPos(m_window, bar, request, RowHeight());
    ScrollTo(bar == SB_VERT ? POINT{m_offset.x, position} : POINT{position, m_offset.y});
}

/// False when there is nothing to scroll, so that the parent may.
bool ScrollingControl::ScrollBy(int distance) {
    ScrollTo({m_offset.x, m_offset.y - distance});
    return m_content.cy > Client().bottom;
}

} // namespace Platform
