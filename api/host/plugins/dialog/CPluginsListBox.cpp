#include "api/host/plugins/dialog/CPluginsListBox.h"

#include "core/drawing/DcStateGuard.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/Conversion.h"
#include "core/text/StringResource.h"
#include "platform/drawing/Drawing.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/ListBox.h"
#include "strings/PluginText.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr UINT kRefreshMessage = WM_USER + 1001;
constexpr int kRowMargin = 2;

COLORREF ThemeColour(std::wstring_view key) {
    return GetVeskPaintManager().GetThemeColor(L"LumoPluginDialog", key);
}

} // namespace

void CPluginsListBox::FillList(const PluginShells& shells) {
    m_rows.clear();
    SendMessageW(Handle(), LB_RESETCONTENT, 0, 0);
    for (const auto& shell : shells) {
        m_rows.push_back(std::make_unique<PluginInfoPresentationInDlg>(shell, m_help, static_cast<Owner&>(*this)));
        SendMessageW(Handle(), LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(IntToWString(RowCount()).c_str()));
    }
    EnableWindow(Handle(), !m_rows.empty());
    Refresh();
}

void CPluginsListBox::Refresh() {
    const int selected = SelectedRow();
    const int width = Width(ClientRectOf(Handle())) - 2 * kRowMargin;
    for (int row = 0; row < RowCount(); ++row)
        SendMessageW(Handle(), LB_SETITEMHEIGHT, row, m_rows[row]->Measure(row == selected, width) + 2 * kRowMargin);

    // The row has grown, and is to be in sight as a whole.
    SendMessageW(Handle(), LB_SETCURSEL, selected, 0);
    InvalidateRect(Handle(), nullptr, FALSE);
}

LRESULT CPluginsListBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case kRefreshMessage: Refresh(); return 0;
    case WM_PAINT:
        if (!m_rows.empty())
            break;
        PaintEmptyList();
        return 0;
    case WM_SETCURSOR:
        if (POINT point; LOWORD(lParam) == HTCLIENT && GetCursorPos(&point) && ScreenToClient(Handle(), &point))
            if (PassMouse(message, wParam, point))
                return TRUE;
        break;
    case WM_MOUSEMOVE:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP: PassMouse(message, wParam, {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}); break;
    case WM_GETPARTS:
        WindowObject::OnMessage(message, wParam, lParam);
        AddParts(PartsOf(lParam));
        return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

std::optional<LRESULT> CPluginsListBox::OnReflected(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_DRAWITEM)
        PaintRow(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
    else if (message == WM_COMMAND && HIWORD(wParam) == LBN_SELCHANGE)
        Refresh();
    else if (message == WM_COMMAND && HIWORD(wParam) == LBN_DBLCLK && SelectedRow() >= 0)
        m_rows[SelectedRow()]->ShowOptions();
    else
        return std::nullopt;
    return TRUE;
}

void CPluginsListBox::OnRowInvalid(const PluginInfoPresentationInDlg& invalid, const RECT& area) {
    const auto found = std::ranges::find(m_rows, &invalid, &std::unique_ptr<PluginInfoPresentationInDlg>::get);
    const RECT page = PageRect(static_cast<int>(found - m_rows.begin()));
    RECT rect = area;
    OffsetRect(&rect, page.left, page.top);
    if (Handle())
        InvalidateRect(Handle(), &rect, TRUE);
}

void CPluginsListBox::OnRowChanged() {
    PostMessageW(Handle(), kRefreshMessage, 0, 0);
}

void CPluginsListBox::PaintRow(const DRAWITEMSTRUCT& item) const {
    const auto row = static_cast<int>(item.itemID);
    const bool isDark = (RowCount() - row) % 2 == 1;
    FillSolidRect(item.hDC, item.rcItem, ThemeColour(isDark ? L"RowBackgroundDark" : L"RowBackgroundLight"));
    if (row == SelectedRow())
        DrawFocusRect(item.hDC, &item.rcItem);

    const RECT page = PageRect(row);
    m_rows.at(row)->GetElement().Paint(item.hDC, page.left, page.top, Width(page), Height(page));
}

void CPluginsListBox::PaintEmptyList() const {
    const PaintScope dc(Handle());
    const DcStateGuard state(dc);
    RECT client = ClientRectOf(Handle());
    FillSolidRect(dc, client, GetSysColor(COLOR_WINDOW));

    SelectObject(dc, GetVeskPaintManager().GetRegularFont());
    SetTextColor(dc, ThemeColour(L"NothingFoundText"));
    SetBkMode(dc, TRANSPARENT);
    DrawTextW(dc, LoadStringResource(PluginText::kNoPlugins).c_str(), -1, &client,
              DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

bool CPluginsListBox::PassMouse(UINT message, WPARAM wParam, POINT point) const {
    const LPARAM position = MAKELPARAM(point.x, point.y);
    const LRESULT hit = SendMessageW(Handle(), LB_ITEMFROMPOINT, 0, position);
    const int row = LOWORD(hit);
    if (HIWORD(hit) || row >= RowCount())
        return false;

    m_rows[row]->GetElement().HandleMouseMessage(PageRect(row), message, wParam, position);
    return true;
}

void CPluginsListBox::AddParts(WindowParts& parts) const {
    if (const int row = SelectedRow(); row >= 0) {
        const RECT page = PageRect(row);
        m_rows[row]->GetElement().AddParts(parts, {page.left, page.top});
    }
}

int CPluginsListBox::SelectedRow() const {
    return Handle() ? static_cast<int>(SendMessageW(Handle(), LB_GETCURSEL, 0, 0)) : -1;
}

RECT CPluginsListBox::PageRect(int row) const {
    RECT rect{};
    SendMessageW(Handle(), LB_GETITEMRECT, row, reinterpret_cast<LPARAM>(&rect));
    InflateRect(&rect, -kRowMargin, -kRowMargin);
    return rect;
}
