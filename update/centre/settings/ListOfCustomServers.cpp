#include "update/centre/settings/ListOfCustomServers.h"

#include "app/view/connection/ConnectionOptionsContext.h"
#include "core/drawing/WindowPainting.h"
#include "platform/MulDiv.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"
#include "update/client/VeskUpdateContext.h"

namespace {

// In pixels
constexpr int kRowLeft = -3;
constexpr int kLinkLeft = 14;
constexpr int kLinkTopWithoutRows = 7;
constexpr int kScrollLine = 16;
constexpr int kLinesInNotch = 3;

} // namespace

ListOfCustomServers::ListOfCustomServers(HWND placeholder, const VeskUpdateContext& context)
    : m_context(context), m_connection(ConnectionOptionsContext::MakeOptions(context.GetPostponedExec())) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_VSCROLL,
                 .exStyle = WS_EX_CONTROLPARENT,
                 .rect = RectInParent(placeholder),
                 .parent = GetParent(placeholder),
                 .id = GetDlgCtrlID(placeholder)}))
        throw std::runtime_error("can't create the list of servers");
    SetWindowPos(Handle(), placeholder, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    DestroyWindow(placeholder);
    m_addLink = std::make_unique<SettingsAddServLinkDlg>(*this, Handle());
    Relayout();
}

// The rows

void ListOfCustomServers::AddServer(const std::wstring& address) {
    m_rows.push_back(std::make_unique<SettingsCustomServerDlg>(address, *this, Handle(), m_context, *m_connection));
    Relayout();
}

void ListOfCustomServers::AddEmptyServer() {
    AddServer({});
    m_rows.back()->FocusAddress();
}

void ListOfCustomServers::RemoveServer(const SettingsCustomServerDlg& row) {
    const auto place = Find(row);
    const SettingsCustomServerDlg* next = place + 1 == m_rows.end() ? nullptr : place[1].get();
    if (next)
        next->FocusAddress();
    else
        m_addLink->Focus();
    m_rows.erase(place);
    Relayout();
    if (next)
        ShowServer(*next);
}

std::vector<std::wstring> ListOfCustomServers::GetAddresses() const {
    std::vector<std::wstring> addresses;
    for (const auto& row : m_rows)
        addresses.push_back(row->GetAddress());
    return addresses;
}

bool ListOfCustomServers::AcceptsAddresses() const {
    return std::ranges::all_of(m_rows, [](const auto& row) { return row->AcceptsAddress(); });
}

void ListOfCustomServers::Enable(bool enabled) {
    EnableWindow(Handle(), enabled);
    for (const auto& row : m_rows)
        row->Enable(enabled);
    m_addLink->Enable(enabled);
}

ListOfCustomServers::Rows::const_iterator ListOfCustomServers::Find(const SettingsCustomServerDlg& row) const {
    return std::ranges::find(m_rows, &row, &Rows::value_type::get);
}

// Places and scrolling

void ListOfCustomServers::Relayout() {
    if (!m_addLink)
        return;

    // The scroll bar comes and goes with the height, which doesn't depend on the width.
    const int linkHeight = Height(ClientRectOf(m_addLink->Handle()));
    int height = 0;
    for (const auto& row : m_rows)
        height += row->Layout(ClientRectOf(Handle()).right);
    const int linkTop = m_rows.empty() ? kLinkTopWithoutRows : height;
    const RECT client = ClientRectOf(Handle());
    const SCROLLINFO range{.cbSize = sizeof range,
                           .fMask = SIF_RANGE | SIF_PAGE,
                           .nMin = 0,
                           .nMax = linkTop + linkHeight - 1,
                           .nPage = static_cast<UINT>(client.bottom),
                           .nPos = 0,
                           .nTrackPos = 0};
    int top = -SetScrollInfo(Handle(), SB_VERT, &range, TRUE);
    MoveWindow(m_addLink->Handle(), kLinkLeft, top + linkTop, Width(ClientRectOf(m_addLink->Handle())), linkHeight,
               TRUE);

    const int width = ClientRectOf(Handle()).right;
    for (const auto& row : m_rows) {
        const int rowHeight = row->Layout(width);
        MoveWindow(row->Handle(), kRowLeft, top, width, rowHeight, TRUE);
        top += rowHeight;
    }
    m_addLink->SetTabStop(m_rows.empty());
    InvalidateRect(Handle(), nullptr, TRUE);
}

void ListOfCustomServers::ScrollTo(int position) {
    SetScrollPos(Handle(), SB_VERT, position, TRUE);
    Relayout();
}

void ListOfCustomServers::ShowServer(const SettingsCustomServerDlg& row) {
    const RECT rect = RectInParent(row.Handle());
    const int hidden = rect.top < 0 ? rect.top : std::max<int>(rect.bottom - ClientRectOf(Handle()).bottom, 0);
    if (hidden != 0)
        ScrollTo(GetScrollPos(Handle(), SB_VERT) + hidden);
}

LRESULT ListOfCustomServers::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: FillSolidRect(PaintScope(Handle()), ClientRectOf(Handle()), GetSysColor(COLOR_BTNFACE)); return 0;
    case WM_SIZE: Relayout(); return 0;
    case WM_VSCROLL: ScrollTo(RequestedScrollPos(Handle(), SB_VERT, LOWORD(wParam), kScrollLine)); return 0;
    case WM_MOUSEWHEEL:
        ScrollTo(GetScrollPos(Handle(), SB_VERT) -
                 MulDiv(GET_WHEEL_DELTA_WPARAM(wParam), kLinesInNotch * kScrollLine, WHEEL_DELTA));
        return 0;
    case WM_SWIPE: ScrollTo(GetScrollPos(Handle(), SB_VERT) - GET_WHEEL_DELTA_WPARAM(wParam)); return TRUE;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}
