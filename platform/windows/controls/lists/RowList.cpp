#include "platform/windows/controls/lists/RowList.h"

#include "platform/windows/Swipe.h"
#include "platform/windows/ToolTips.h"

#include <ranges>

namespace Platform {
namespace {

constexpr int kRowPadding = 7;
constexpr UINT kArrangeMessage = WM_USER - 1;

} // namespace

LRESULT RowList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    Arrange();
    std::optional<int> chosen;
    switch (message) {
    case WM_SETFONT: RequestArranging(); break;
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_GETPARTS: AddParts(PartsOf(lParam)); break;
    case WM_MOUSEMOVE: Hover(RowAt(PointFromLParam(lParam))); break;
    case WM_MOUSEWHEEL:
    case WM_SWIPE:
    case WM_MOUSELEAVE: Hover(kNoRow); break;
    case WM_KEYDOWN: chosen = RowAfterKey(wParam, SelectedRow(), RowCount()); break;
    case WM_CHAR:
        chosen = m_typeAhead.Find(static_cast<wchar_t>(wParam), SelectedRow(), RowCount(),
                                  [&](int row) { return RowText(row); });
        break;
    }
    if (chosen)
        ChooseRow(*chosen);
    return ScrollingControl::OnMessage(message, wParam, lParam);
}

int RowList::RowHeight() const {
    return LineHeight() + kRowPadding;
}

void RowList::Paint(HDC dc, const RECT& client) {
    FillSolidRect(dc, client, Background());
    for (int row = RowAtHeight(0); row < RowCount() && RowRect(row).top < client.bottom; ++row)
        PaintRow(dc, row, RowRect(row));
}

void RowList::RequestArranging() {
    if (std::exchange(m_arranged, false))
        PostMessageW(m_window, kArrangeMessage, 0, 0);
}

void RowList::Arrange() {
    if (!std::exchange(m_arranged, true))
        ArrangeRows();
}

RECT RowList::RowRect(int row) const {
    return {0, RowTop(row) - Offset().y, Client().right, RowTop(row + 1) - Offset().y};
}

int RowList::RowAt(POINT point) const {
    const RECT client = Client();
    const int row = RowAtHeight(point.y);
    return PtInRect(&client, point) && HasRow(row) ? row : kNoRow;
}

int RowList::RowAtHeight(int y) const {
    const auto rows = std::views::iota(0, RowCount());
    const auto above = [&](int row) { return RowTop(row + 1) <= y + Offset().y; };
    return static_cast<int>(std::ranges::partition_point(rows, above) - rows.begin());
}

void RowList::RevealRow(int row) {
    if (HasRow(row))
        Reveal(RowTop(row), RowTop(row + 1));
}

COLORREF RowList::RowColour(int row) const {
    const ControlColours colours = GetControlColours();
    if (IsRowSelected(row))
        return IsEnabled() ? colours.selected : colours.line;
    return row == m_hotRow && IsEnabled() ? colours.hover : Background();
}

void RowList::PaintRowGround(HDC dc, int row, const RECT& rect) const {
    FillSolidRect(dc, rect, RowColour(row));
    if (row == SelectedRow() && HasFocus())
        FillSolidRect(dc, {rect.left, rect.top, rect.left + kFocusRingWidth, rect.bottom}, GetControlColours().accent);
}

HWND RowList::Tips() {
    m_tips.Create(
        {.style = WS_POPUP, .parent = m_window, .baseClass = TOOLTIPS_CLASS}); // fails from the second time on
    return m_tips.Handle();
}

void RowList::Hover(int row) {
    if (row == m_hotRow)
        return;
    Show(m_hotRow, row);
    TOOLINFOW tool{.uFlags = TTF_SUBCLASS, .hwnd = m_window};
    SendMessageW(m_tips.Handle(), TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    if (!HasRow(row) || TextRight(row) <= Client().right)
        return;

    const std::wstring text = RowText(row);
    tool.rect = RowRect(row);
    tool.lpszText = text.c_str();
    SendMessageW(Tips(), TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool));
    const MSG move{m_window, WM_MOUSEMOVE, 0, 0, 0, PointFromLParam(GetMessagePos())};
    SendMessageW(Tips(), TTM_RELAYEVENT, 0, reinterpret_cast<LPARAM>(&move));
}

void RowList::AddParts(WindowParts& parts) const {
    const RECT client = Client();
    for (int row = RowAtHeight(0); row < RowCount() && RowRect(row).top < client.bottom; ++row) {
        RECT rect = RowRect(row);
        IntersectRect(&rect, &rect, &client);
        parts.push_back({.rect = rect,
                         .enabled = IsRowEnabled(row),
                         .checked = RowCheck(row).value_or(IsRowSelected(row)),
                         .focused = row == SelectedRow() && HasFocus()});
    }
}

} // namespace Platform
