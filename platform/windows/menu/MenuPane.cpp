#include "platform/windows/menu/MenuPane.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/tree/Placement.h"

namespace Platform {
namespace {

constexpr int kPadding = 5;
constexpr int kItemHeight = 28;
constexpr int kSeparatorHeight = 9;
constexpr int kCheckColumn = 30;
constexpr int kArrowColumn = 24;
constexpr int kShortcutGap = 32;
constexpr int kNarrowestItem = 150;
constexpr double kCornerRadius = 4;
constexpr double kSignWidth = 1.5;
constexpr int kSelectionTint = 14;

int ItemWidth(const MenuItem& item) {
    const int shortcut = item.shortcut.empty() ? 0 : kShortcutGap + MeasureText(item.shortcut, kOneLineText).cx;
    return kCheckColumn + MeasureText(item.label, kOneLineText).cx + shortcut + kArrowColumn;
}

/// Along one axis: a pane starts at `after`, or ends at `before`, whichever is preferred and fits within the limits.
int Fit(int length, int after, int before, bool prefersBefore, int lowest, int highest) {
    const bool goesBefore = prefersBefore ? before - length >= lowest : after + length > highest;
    return std::max(lowest, std::min(goesBefore ? before - length : after, highest - length));
}

} // namespace

MenuPane::MenuPane(std::vector<MenuItem> items) : m_items(std::move(items)), m_tops{kPadding} {
    int width = kNarrowestItem;
    for (const MenuItem& item : m_items) {
        m_tops.push_back(m_tops.back() + (item.flags & MF_SEPARATOR ? kSeparatorHeight : kItemHeight));
        width = std::max(width, ItemWidth(item));
    }
    m_size = {width + 2 * kPadding, m_tops.back() + kPadding};
}

void MenuPane::Open(HWND owner, const RECT& beside, UINT flags) {
    const POINT position{
        Fit(m_size.cx, beside.right, beside.left, flags & TPM_RIGHTALIGN, 0, GetSystemMetrics(SM_CXSCREEN)),
        Fit(m_size.cy, beside.top, beside.bottom, flags & TPM_BOTTOMALIGN, 0, GetSystemMetrics(SM_CYSCREEN))};
    Create({.style = WS_POPUP | WS_VISIBLE,
            .exStyle = WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
            .rect = MakeRect(position, m_size),
            .parent = owner,
            .classStyle = 0,
            .className = WC_MENU});
}

bool MenuPane::Contains(POINT screenPoint) const {
    RECT rect;
    return GetWindowRect(Handle(), &rect) && PtInRect(&rect, screenPoint);
}

int MenuPane::ItemAt(POINT screenPoint) const {
    ScreenToClient(Handle(), &screenPoint);
    const auto index = std::ranges::upper_bound(m_tops, screenPoint.y) - m_tops.begin() - 1;
    return index >= 0 && index < std::ssize(m_items) && m_items[index].CanBeChosen() ? static_cast<int>(index) : kNone;
}

void MenuPane::Select(int index) {
    if (std::exchange(m_selection, index) != index)
        InvalidateRect(Handle(), nullptr, FALSE);
}

void MenuPane::StepSelection(int direction) {
    const int count = static_cast<int>(m_items.size());
    int index = m_selection == kNone && direction < 0 ? 0 : m_selection;
    for (int tried = 0; tried < count; ++tried) {
        index = (index + direction + count) % count;
        if (m_items[index].CanBeChosen())
            return Select(index);
    }
}

RECT MenuPane::SubMenuAnchor() const {
    POINT origin{};
    ClientToScreen(Handle(), &origin);
    RECT anchor = ItemRect(m_selection);
    OffsetRect(&anchor, origin.x, origin.y);
    InflateRect(&anchor, 1, kPadding);
    return anchor;
}

LRESULT MenuPane::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT)
        Paint();
    else if (message == WM_CAPTURECHANGED)
        PostMessageW(nullptr, WM_NULL, 0, 0); // wakes the menu's loop, which ends with the capture
    else
        return WindowObject::OnMessage(message, wParam, lParam);
    return 0;
}

void MenuPane::Paint() {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(Handle(), &paint);
    const RECT client = MakeRect({}, m_size);
    FillRect(dc, &client, GetSysColorBrush(COLOR_MENU));
    FrameRect(dc, &client, GetSysColorBrush(COLOR_BTNSHADOW));
    SelectObject(dc, MessageFont());
    for (int index = 0; index < std::ssize(m_items); ++index)
        PaintItem(dc, index);
    EndPaint(Handle(), &paint);
}

void MenuPane::PaintItem(HDC dc, int index) const {
    const MenuItem& item = m_items[index];
    const RECT rect = ItemRect(index);
    const int middle = (rect.top + rect.bottom) / 2;
    if (item.flags & MF_SEPARATOR) {
        const RECT line{rect.left, middle, rect.right, middle + 1};
        FillRect(dc, &line, GetSysColorBrush(COLOR_3DLIGHT));
        return;
    }
    if (index == m_selection)
        FillRoundedRect(dc, rect, kCornerRadius,
                        Mix(GetSysColor(COLOR_MENU), GetSysColor(COLOR_HIGHLIGHT), kSelectionTint));
    const COLORREF colour = GetSysColor(item.CanBeChosen() ? COLOR_MENUTEXT : COLOR_GRAYTEXT);
    const RECT text{rect.left + kCheckColumn, rect.top, rect.right - kArrowColumn, rect.bottom};
    PaintText(dc, item.label, text, kOneLineText, colour);
    PaintText(dc, item.shortcut, text, kOneLineText | DT_RIGHT,
              GetSysColor(item.CanBeChosen() ? COLOR_3DDKSHADOW : COLOR_GRAYTEXT));
    if (item.flags & MF_CHECKED)
        StrokeLines(dc, {rect.left + kCheckColumn / 2, middle}, {{-5, 0}, {-1.5, 3.5}, {5, -3.5}}, kSignWidth, colour);
    if (item.SubMenu())
        StrokeLines(dc, {rect.right - kArrowColumn / 2, middle}, {{-2, -4}, {2, 0}, {-2, 4}}, kSignWidth, colour);
}

RECT MenuPane::ItemRect(int index) const {
    return {kPadding, m_tops[index], m_size.cx - kPadding, m_tops[index + 1]};
}

} // namespace Platform
