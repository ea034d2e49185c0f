#include "platform/windows/menu/MenuPane.h"

#include "platform/windows/Desktop.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Letters.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/controls/Popups.h"
#include "platform/windows/menu/MenuMetrics.h"
#include "platform/windows/tree/Placement.h"

namespace Platform {

using namespace MenuMetrics;

namespace {

constexpr int kShortcutGap = 32;
constexpr int kIconFrame = 22;
constexpr UINT kLabelText = DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS;

HFONT FontOf(const MenuItem& item) {
    return item.flags & MF_DEFAULT ? BoldVariant(MessageFont()) : MessageFont();
}

int ShortcutWidth(const MenuItem& item) {
    return item.shortcut.empty() ? 0 : kShortcutGap + MeasureText(item.shortcut, kRowText & ~DT_END_ELLIPSIS).cx;
}

int ItemWidth(const MenuItem& item) {
    return std::min(kWidestMenu, kMenuSignWidth + MeasureText(item.label, kOneLineText, 0, FontOf(item)).cx +
                                     ShortcutWidth(item) + kMenuArrowWidth);
}

/// A checked item with an icon shows that in a frame.
void PaintItemSign(HDC dc, const MenuItem& item, POINT centre) {
    const ControlColours colours = GetControlColours();
    const bool checked = item.flags & MF_CHECKED;
    if (checked && item.icon)
        PaintOutlined(dc, Inset({centre.x, centre.y, centre.x, centre.y}, -kIconFrame / 2), kControlRadius,
                      colours.accent, colours.selected);
    else if (checked)
        PaintCheckMark(dc, centre, item.CanBeChosen() ? colours.accent : colours.disabledText);
    PaintIcon(dc, centre, item.icon, item.CanBeChosen());
}

} // namespace

MenuPane::MenuPane(std::vector<MenuItem> items) : m_items(std::move(items)), m_tops{kMenuPadding} {
    int width = kNarrowestMenu;
    for (const MenuItem& item : m_items) {
        m_tops.push_back(m_tops.back() + (item.flags & MF_SEPARATOR ? kSeparatorThickness : kMenuRowHeight));
        width = std::max(width, ItemWidth(item));
    }
    m_size = {width + 2 * kMenuPadding, m_tops.back() + kMenuPadding};
}

void MenuPane::Open(HWND owner, const RECT& beside, UINT flags) {
    const RECT limits = WorkAreaOf(beside);
    m_size = {std::min(m_size.cx, Width(limits)), std::min(m_size.cy, Height(limits))};
    const POINT position{
        FitPopup(m_size.cx, beside.right, beside.left, flags & TPM_RIGHTALIGN, limits.left, limits.right),
        FitPopup(m_size.cy, beside.top, beside.bottom, flags & TPM_BOTTOMALIGN, limits.top, limits.bottom)};
    Create({.style = WS_POPUP | WS_VISIBLE,
            .exStyle = kPopupExStyle | WS_EX_MENU,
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
    const auto index = std::ranges::upper_bound(m_tops, screenPoint.y + m_scroll) - m_tops.begin() - 1;
    return index >= 0 && index < std::ssize(m_items) && m_items[index].CanBeChosen() ? static_cast<int>(index) : kNone;
}

void MenuPane::Select(int index) {
    if (std::exchange(m_selection, index) == index)
        return;
    InvalidateRect(Handle(), nullptr, FALSE);
    if (index != kNone)
        ScrollTo(std::min(m_tops[index] - kScrollSignHeight,
                          std::max(m_scroll, m_tops[index + 1] + kScrollSignHeight - m_size.cy)));
}

void MenuPane::ScrollBy(int distance) {
    ScrollTo(m_scroll + distance);
}

std::vector<int> MenuPane::ItemsWithLetter(UINT message, WPARAM code) const {
    std::vector<int> found;
    for (int index = 0; index < std::ssize(m_items); ++index) {
        const std::wstring& label = m_items[index].label;
        const wchar_t letter = MnemonicOf(label) ? MnemonicOf(label) : FoldCase(label[0]);
        if (m_items[index].CanBeChosen() && NamesLetter(message, code, letter))
            found.push_back(index);
    }
    return found;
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
    InflateRect(&anchor, 1, kMenuPadding);
    return anchor;
}

LRESULT MenuPane::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_PAINT)
        Paint();
    else if (message == WM_GETPARTS)
        AddParts(PartsOf(lParam));
    else if (message == WM_CAPTURECHANGED)
        PostMessageW(nullptr, WM_NULL, 0, 0); // wakes the menu's loop, which ends with the capture
    else
        return WindowObject::OnMessage(message, wParam, lParam);
    return 0;
}

void MenuPane::AddParts(WindowParts& parts) const {
    const RECT client = MakeRect({}, m_size);
    for (int index = 0; index < std::ssize(m_items); ++index) {
        const MenuItem& item = m_items[index];
        RECT rect = ItemRect(index);
        if (!(item.flags & MF_SEPARATOR) && IntersectRect(&rect, &rect, &client))
            parts.push_back({.rect = rect,
                             .id = item.SubMenu() ? std::nullopt : std::optional(static_cast<int>(item.id)),
                             .enabled = item.CanBeChosen(),
                             .checked = (item.flags & MF_CHECKED) != 0,
                             .focused = index == m_selection});
    }
}

void MenuPane::Paint() {
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(Handle(), &paint);
    const RECT client = MakeRect({}, m_size);
    PaintPopupFrame(dc, client);
    IntersectClipRect(dc, kMenuPadding, 1, client.right - kMenuPadding, client.bottom - 1);
    SelectObject(dc, MessageFont());
    for (int index = 0; index < std::ssize(m_items); ++index)
        PaintItem(dc, index);
    if (m_scroll > 0)
        PaintScrollSign(dc, 0, Direction::Up);
    if (m_scroll < ScrollRange())
        PaintScrollSign(dc, client.bottom - kScrollSignHeight, Direction::Down);
    EndPaint(Handle(), &paint);
}

void MenuPane::PaintItem(HDC dc, int index) const {
    const ControlColours colours = GetControlColours();
    const MenuItem& item = m_items[index];
    const RECT rect = ItemRect(index);
    const int middle = CentreOf(rect).y;
    if (item.flags & MF_SEPARATOR)
        return FillSolidRect(dc, {rect.left, middle, rect.right, middle + 1}, colours.line);

    if (index == m_selection)
        FillRoundedRect(dc, rect, kControlRadius, colours.selected);
    PaintItemSign(dc, item, {rect.left + kMenuSignWidth / 2 - 1, middle});
    const COLORREF quiet = item.CanBeChosen() ? colours.mutedText : colours.disabledText;
    const RECT text{rect.left + kMenuSignWidth, rect.top, rect.right - kMenuArrowWidth, rect.bottom};
    SelectObject(dc, FontOf(item));
    PaintText(dc, item.label, {text.left, text.top, text.right - ShortcutWidth(item), text.bottom}, kLabelText,
              item.CanBeChosen() ? colours.text : colours.disabledText);
    SelectObject(dc, MessageFont());
    PaintText(dc, item.shortcut, text, kRowText | DT_RIGHT, quiet);
    if (item.SubMenu())
        PaintChevron(dc, {rect.right - kMenuArrowWidth / 2, middle}, Direction::Right, quiet);
}

void MenuPane::PaintScrollSign(HDC dc, int top, Direction direction) const {
    const RECT band{0, top, m_size.cx, top + kScrollSignHeight};
    FillSolidRect(dc, band, GetControlColours().window);
    PaintChevron(dc, CentreOf(band), direction, GetControlColours().mutedText);
}

RECT MenuPane::ItemRect(int index) const {
    return {kMenuPadding, m_tops[index] - m_scroll, m_size.cx - kMenuPadding, m_tops[index + 1] - m_scroll};
}

int MenuPane::ScrollRange() const {
    return m_tops.back() + kMenuPadding - m_size.cy;
}

void MenuPane::ScrollTo(int offset) {
    m_scroll = std::clamp(offset, 0, ScrollRange());
    InvalidateRect(Handle(), nullptr, FALSE);
}

} // namespace Platform
