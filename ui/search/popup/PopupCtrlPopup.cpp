#include "ui/search/popup/PopupCtrlPopup.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/WindowPainting.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/controls/Look.h"
#include "platform/windows/controls/Popups.h"

namespace {

constexpr int kRowsPerWheelStep = 3;
constexpr int kSidewaysStep = 16;

} // namespace

bool PopupCtrlPopup::Create(HWND owner) {
    return WindowObject::Create(
        {.style = WS_POPUP | WS_CLIPCHILDREN | WS_BORDER, .exStyle = Platform::kPopupExStyle, .parent = owner});
}

LRESULT PopupCtrlPopup::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (const auto answer = m_filter(message, wParam, lParam))
        return *answer;

    switch (message) {
    case WM_PAINT: Paint(PaintScope(Handle())); break;
    case WM_PRINTCLIENT: Paint(reinterpret_cast<HDC>(wParam)); break;
    case WM_VSCROLL: Scroll(LOWORD(wParam)); break;
    case WM_HSCROLL: ScrollSideways(LOWORD(wParam)); break;
    case WM_MOUSEWHEEL: OnWheel(GET_WHEEL_DELTA_WPARAM(wParam)); break;
    case WM_SWIPE: OnSwipe(GET_WHEEL_DELTA_WPARAM(wParam)); return TRUE;
    case WM_GETPARTS: AddParts(PartsOf(lParam)); break;
    case WM_CONTEXTMENU:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP: break;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
    return 0;
}

// Rows

void PopupCtrlPopup::SetFont(HFONT font) {
    m_font = font;
    InvalidateItemSizes();
}

void PopupCtrlPopup::InvalidateItemSizes() {
    for (Entry& entry : m_entries)
        entry.mustMeasure = true;
    m_starts.clear();
    Repaint();
}

int PopupCtrlPopup::AddItem(PopupCtrlItemPtr item) {
    m_entries.push_back({std::move(item)});
    m_starts.clear();
    Repaint();
    return GetItemCount() - 1;
}

void PopupCtrlPopup::ClearItems() {
    m_entries.clear();
    m_starts.clear();
    m_top = m_lastTop = 0;
    ClearCurrent(true);
}

void PopupCtrlPopup::SetCurrent(int index) {
    if (!Has(index))
        return;
    m_current = m_hot = index;
    Repaint();
}

void PopupCtrlPopup::ClearCurrent(bool alsoHot) {
    m_current = -1;
    if (alsoHot)
        m_hot = -1;
    Repaint();
}

void PopupCtrlPopup::SetHot(int index) {
    if (Has(index) && std::exchange(m_hot, index) != index)
        Repaint();
}

// Geometry

void PopupCtrlPopup::Measure() {
    if (!m_starts.empty())
        return;

    const HDC dc = GetDC(nullptr);
    SelectObject(dc, m_font);
    m_starts.push_back(0);
    m_contentWidth = 0;
    for (Entry& entry : m_entries) {
        const SIZE size = entry.item->GetSize(entry.mustMeasure ? dc : nullptr, entry.mustMeasure);
        entry.mustMeasure = size.cx == 0 || size.cy == 0;
        m_starts.push_back(m_starts.back() + size.cy);
        m_contentWidth = std::max(m_contentWidth, size.cx);
    }
    ReleaseDC(nullptr, dc);
}

int PopupCtrlPopup::StartOf(int index) {
    Measure();
    return m_starts[index];
}

SIZE PopupCtrlPopup::ContentSize() {
    Measure();
    return {m_contentWidth, m_starts.back()};
}

SIZE PopupCtrlPopup::NeededSize() {
    const SIZE content = ContentSize();
    return {content.cx + 2 * Platform::kRoundedBorderWidth, content.cy + 2 * Platform::kRoundedBorderWidth};
}

/// -1 above the first row, and the number of rows below the last.
int PopupCtrlPopup::RowAtOffset(int offset) {
    Measure();
    return static_cast<int>(std::ranges::upper_bound(m_starts, offset) - m_starts.begin()) - 1;
}

int PopupCtrlPopup::ItemAt(POINT point) {
    const int index = RowAtOffset(StartOf(m_top) + point.y);
    return Has(index) ? index : -1;
}

RECT PopupCtrlPopup::RowRect(int index) {
    const int width = std::max(ContentSize().cx, ClientRectOf(Handle()).right);
    return {-m_left, StartOf(index) - StartOf(m_top), width - m_left, StartOf(index + 1) - StartOf(m_top)};
}

int PopupCtrlPopup::ClientHeight() const {
    return ClientRectOf(Handle()).bottom;
}

int PopupCtrlPopup::GetLastFullyVisible() {
    return IsVisible() ? std::max(m_top, RowAtOffset(StartOf(m_top) + ClientHeight()) - 1) : -1;
}

// Showing

void PopupCtrlPopup::Show(const ListPlacement& placement, const RECT& workArea) {
    m_top = m_lastTop = m_left = m_wheelRest = m_swiped = 0;
    SetBar(SB_HORZ, 0, 0);
    SetBar(SB_VERT, 0, 0);

    MoveAndShow(placement.rect);
    FinishLayout(placement, workArea);
    Repaint();
}

void PopupCtrlPopup::MoveAndShow(const RECT& rect) {
    Platform::ShowPopup(Handle(), rect);
}

void PopupCtrlPopup::FinishLayout(const ListPlacement& placement, const RECT& workArea) {
    UpdateBars();
    const int overflow = ContentSize().cy - ClientHeight();
    if (overflow <= 0)
        return;

    m_lastTop = RowAtOffset(overflow - 1);
    const int extra = overflow - StartOf(m_lastTop);
    RECT grown = placement.rect;
    (placement.below ? grown.bottom : grown.top) += placement.below ? extra : -extra;

    if (grown.top >= workArea.top && grown.bottom <= workArea.bottom)
        MoveAndShow(grown);
    else
        m_lastTop = std::min(m_lastTop + 1, GetItemCount() - 1);
    UpdateBars();
}

void PopupCtrlPopup::Hide() {
    ShowWindow(Handle(), SW_HIDE);
    m_top = m_lastTop = 0;
}

// Scrolling

void PopupCtrlPopup::SetBar(int bar, int content, int position) {
    const RECT client = ClientRectOf(Handle());
    const SCROLLINFO info{.cbSize = sizeof info,
                          .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
                          .nMax = std::max(content, 1) - 1,
                          .nPage = static_cast<UINT>(std::max(bar == SB_VERT ? client.bottom : client.right, 1)),
                          .nPos = position};
    SetScrollInfo(Handle(), bar, &info, TRUE);
}

void PopupCtrlPopup::UpdateBars() {
    // Twice, since each bar takes room from the other's page.
    for (int pass = 0; pass < 2; ++pass) {
        SetBar(SB_VERT, std::max(ContentSize().cy, StartOf(m_lastTop) + ClientHeight()), StartOf(m_top));
        SetBar(SB_HORZ, ContentSize().cx, m_left);
    }
}

int PopupCtrlPopup::TopAfter(int request) {
    switch (request) {
    case SB_LINEUP: return m_top - 1;
    case SB_LINEDOWN: return m_top + 1;
    case SB_PAGEUP: return RowAtOffset(StartOf(m_top) - ClientHeight() - 1) + 1;
    case SB_PAGEDOWN: return RowAtOffset(StartOf(m_top) + ClientHeight());
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: return RowAtOffset(RequestedScrollPos(Handle(), SB_VERT, request, 0));
    case SB_TOP: return 0;
    case SB_BOTTOM: return m_lastTop;
    default: return m_top;
    }
}

void PopupCtrlPopup::Scroll(int request) {
    ScrollToItem(std::clamp(TopAfter(request), 0, m_lastTop));
}

void PopupCtrlPopup::ScrollToItem(int index) {
    m_top = Has(index) ? std::min(index, m_lastTop) : 0;
    SetScrollPos(Handle(), SB_VERT, StartOf(m_top), TRUE);
    Repaint();
}

void PopupCtrlPopup::EnsureVisible(int index) {
    if (!Has(index))
        return;

    // A row that touches the lower edge scrolls too, so that the user sees that there are more.
    int top = std::min(m_top, index);
    while (top < std::min(index, m_lastTop) && StartOf(index + 1) - StartOf(top) >= ClientHeight())
        ++top;
    ScrollToItem(top);
}

void PopupCtrlPopup::ScrollSideways(int request) {
    m_left = RequestedScrollPos(Handle(), SB_HORZ, request, kSidewaysStep);
    SetScrollPos(Handle(), SB_HORZ, m_left, TRUE);
    Repaint();
}

void PopupCtrlPopup::OnWheel(int delta) {
    m_wheelRest += delta * kRowsPerWheelStep;
    ScrollToItem(std::clamp(m_top - m_wheelRest / WHEEL_DELTA, 0, m_lastTop));
    m_wheelRest %= WHEEL_DELTA;
}

/// Its top is always that of a row.
void PopupCtrlPopup::OnSwipe(int distance) {
    const int offset = std::clamp(StartOf(m_top) + m_swiped - distance, 0, StartOf(m_lastTop));
    ScrollToItem(RowAtOffset(offset));
    m_swiped = offset - StartOf(m_top);
}

// Painting

void PopupCtrlPopup::Paint(HDC dc) {
    const DcStateGuard guard(dc);
    const RECT client = ClientRectOf(Handle());
    FillSolidRect(dc, client, GetSysColor(COLOR_WINDOW));
    SelectObject(dc, m_font);

    for (int index = m_top; Has(index) && RowRect(index).top < client.bottom; ++index)
        m_entries[index].item->Draw(dc, RowRect(index), index == m_hot, index == m_hot && index != m_current);
}

void PopupCtrlPopup::Repaint() const {
    if (IsVisible())
        InvalidateRect(Handle(), nullptr, FALSE);
}

void PopupCtrlPopup::AddParts(WindowParts& parts) {
    const RECT client = ClientRectOf(Handle());
    parts.push_back({.rect = client, .tag = L"Vesk.Suggestions"});

    for (int index = m_top; Has(index) && RowRect(index).top < client.bottom; ++index) {
        RECT rect = RowRect(index);
        IntersectRect(&rect, &rect, &client);
        parts.push_back(
            {.rect = rect, .tag = L"Vesk.Suggestions." + std::to_wstring(index + 1), .checked = index == m_current});
    }
}
