#include "plugins/layers/icons/TPictureList.h"

#include "platform/drawing/Drawing.h"
#include "platform/drawing/Text.h"
#include "platform/files/FileContent.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ListBox.h"
#include "platform/windows/WindowParts.h"

namespace LumoLayer {

constexpr int kFrame = 2;

void TPictureList::Attach(HWND listBox) {
    // That of a dialog's last showing is gone.
    UnsubclassWindow();
    SubclassWindow(listBox);
    Synchronize();
    Select(m_selected);
}

void TPictureList::EndUpdate() {
    if (m_updates > 0 && --m_updates == 0)
        Synchronize();
}

void TPictureList::Synchronize() {
    m_icons.clear();
    m_selected = std::min(m_selected, Count() - 1);
    if (!Handle())
        return;
    Arrange();
    while (Ask(LB_GETCOUNT) > Count())
        Ask(LB_DELETESTRING, Ask(LB_GETCOUNT) - 1);
    while (Ask(LB_GETCOUNT) < Count())
        Ask(LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(L""));
    InvalidateRect(Handle(), nullptr, TRUE);
}

void TPictureList::Arrange() const {
    RECT client{};
    GetClientRect(Handle(), &client);
    if (Orientation == toHorizontal) {
        const int bar = GetSystemMetrics(SM_CYHSCROLL) + 4 * GetSystemMetrics(SM_CYBORDER);
        Ask(LB_SETITEMHEIGHT, 0, std::max<int>(Height(client) - bar, 1));
        Ask(LB_SETCOLUMNWIDTH, ThumbnailSize);
        return;
    }
    Ask(LB_SETITEMHEIGHT, 0, ThumbnailSize);
    // No column is cut at the list's edge.
    Ask(LB_SETCOLUMNWIDTH, Width(client) / std::max<int>(Width(client) / ThumbnailSize, 1));
}

void TPictureList::Select(int index) {
    m_selected = index >= 0 && index < Count() ? index : -1;
    if (Handle())
        Ask(LB_SETCURSEL, m_selected);
}

int TPictureList::ItemAt(POINT point) const {
    ScreenToClient(Handle(), &point);
    const LRESULT hit = Ask(LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y));
    return HIWORD(hit) ? -1 : LOWORD(hit);
}

RECT TPictureList::RectInList(int index) const {
    RECT rect{};
    Ask(LB_GETITEMRECT, index, reinterpret_cast<LPARAM>(&rect));
    return rect;
}

RECT TPictureList::ItemRect(int index) const {
    RECT rect = RectInList(index);
    POINT origin{};
    ClientToScreen(Handle(), &origin);
    OffsetRect(&rect, origin.x, origin.y);
    return rect;
}

LRESULT TPictureList::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT answer = WindowObject::OnMessage(message, wParam, lParam);
    if (message == WM_SIZE)
        Arrange();
    if (message != WM_GETPARTS)
        return answer;

    RECT client{};
    GetClientRect(Handle(), &client);
    for (int index = 0; index < Count(); ++index) {
        const RECT item = RectInList(index);
        if (RECT shown; IntersectRect(&shown, &item, &client))
            PartsOf(lParam).push_back(
                {.rect = shown, .tag = Thumbnails[index].Filename, .checked = index == m_selected});
    }
    return answer;
}

std::optional<LRESULT> TPictureList::OnReflected(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_COMMAND && HIWORD(wParam) == LBN_SELCHANGE)
        m_selected = static_cast<int>(Ask(LB_GETCURSEL));
    if (message != WM_DRAWITEM)
        return std::nullopt;
    Paint(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

void TPictureList::Paint(const DRAWITEMSTRUCT& item) {
    if (m_updates > 0 || item.itemID >= Thumbnails.size())
        return;
    const bool isMarked = ShowSelection && (item.itemState & ODS_SELECTED);
    const int ground = isMarked ? COLOR_HIGHLIGHT : COLOR_WINDOW;
    const bool hasFocus = item.itemState & ODS_FOCUS;
    FillRect(item.hDC, &item.rcItem, GetSysColorBrush(hasFocus ? COLOR_HOTLIGHT : ground));
    RECT area = item.rcItem;
    InflateRect(&area, -kFrame, -kFrame);
    FillRect(item.hDC, &area, GetSysColorBrush(ground));

    TThumbnail& thumbnail = Thumbnails[item.itemID];
    SetTextColor(item.hDC, GetSysColor(isMarked ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    if (ShowCaption)
        PaintCaption(item.hDC, thumbnail.Caption, area);
    PaintPicture(item.hDC, thumbnail, area);
}

void TPictureList::PaintCaption(HDC dc, const std::wstring& caption, RECT& area) const {
    SelectObject(dc, reinterpret_cast<HFONT>(Ask(WM_GETFONT)));
    SetBkMode(dc, TRANSPARENT);
    SIZE line{};
    GetTextExtentPoint32W(dc, L"gh", 2, &line);
    RECT text = area;
    area.bottom = text.top = std::max(area.top, area.bottom - line.cy);
    DrawTextW(dc, caption.c_str(), -1, &text, DT_CENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void TPictureList::PaintPicture(HDC dc, TThumbnail& thumbnail, const RECT& area) {
    if (Buffered && !thumbnail.Picture && thumbnail.Source == tsFile)
        thumbnail.Picture = MakePicture(Platform::ReadFileContent(thumbnail.Filename).value_or(""));
    if (IsRectEmpty(&area))
        return;
    const auto [icon, isNew] = m_icons.try_emplace(thumbnail.Picture);
    if (isNew)
        icon->second = PictureIcon(thumbnail.Picture, {Width(area), Height(area)});
    icon->second.Draw(dc, area);
}

} // namespace LumoLayer
