#include "app/shell/startup/StartUpControls.h"

#include "app/shell/splash/SplashFace.h"
#include "app/shell/startup/ExecutionParams.h"
#include "core/drawing/WindowPainting.h"
#include "core/links/OpenUrl.h"
#include "core/links/ProductAddresses.h"
#include "core/text/StringResource.h"
#include "platform/programs/Resources.h"
#include "platform/windows/ComboBox.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Dialogs.h"
#include "strings/SplashText.h"

namespace {

constexpr UINT kArrowPicture = 1075;

constexpr int kFieldFontHeight = 13;
constexpr int kListFontHeight = 11;

// From an item's left edge to its text. The closed chooser has a margin of its own.
constexpr int kLabelIndent = 3;
constexpr int kFieldIndent = 0;
constexpr int kListIndent = 4;

std::pair<std::wstring, std::wstring> SplitAtSlash(const std::wstring& text) {
    const std::size_t slash = text.find(L'/');
    if (slash == text.npos)
        return {text, {}};
    if (slash == 0)
        return {text.substr(1), {}};
    return {text.substr(0, slash), text.substr(slash + 1)};
}

/// One line at half the rectangle's height, shortened if need be. What is left of the rectangle begins after it.
void DrawRun(HDC dc, RECT& rect, const std::wstring& text, HGDIOBJ font, const wchar_t* colour) {
    const jqMap::ScopedSelection selection(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSplashColour(colour));
    if (!IsRectEmpty(&rect))
        DrawTextW(dc, text.c_str(), -1, &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);

    SIZE size{};
    GetTextExtentPoint32W(dc, text.c_str(), static_cast<int>(text.size()), &size);
    rect.left += size.cx;
}

int TextHeightOf(HGDIOBJ font) {
    const OffscreenDC dc(nullptr, {0, 0, 1, 1});
    const jqMap::ScopedSelection selection(dc, font);
    TEXTMETRICW metrics{};
    GetTextMetricsW(dc, &metrics);
    return metrics.tmHeight;
}

COMBOBOXINFO InfoOf(HWND combo) {
    COMBOBOXINFO info{};
    SendMessageW(combo, CB_GETCOMBOBOXINFO, 0, reinterpret_cast<LPARAM>(&info));
    return info;
}

} // namespace

SplitTextPainter::SplitTextPainter(Place place) {
    const int height = place == Place::Field ? kFieldFontHeight : kListFontHeight;
    m_first = MakeSplashFont(L"Arial", height, place == Place::Field ? FW_BOLD : FW_NORMAL);
    m_second = MakeSplashFont(L"Arial", height, FW_NORMAL);
    m_height = std::max(TextHeightOf(m_first.get()), TextHeightOf(m_second.get()));
}

void SplitTextPainter::DrawSplitText(HDC dc, const RECT& rect, const std::wstring& text, int offset) const {
    const auto [first, second] = SplitAtSlash(text);
    RECT rest{rect.left + offset, rect.top, rect.right, rect.bottom};
    DrawRun(dc, rest, first, m_first.get(), L"CityName");
    DrawRun(dc, rest, second, m_second.get(), L"CityIssue");
}

StartUpDlg::Label::Label(HWND label, const ComboBox& chooser)
    : m_chooser(chooser), m_arrow(MAKEINTRESOURCEW(kArrowPicture)) {
    SubclassWindow(label);
}

std::optional<LRESULT> StartUpDlg::Label::OnReflected(UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_DRAWITEM)
        return std::nullopt;
    Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

void StartUpDlg::Label::Draw(const DRAWITEMSTRUCT& item) const {
    const RECT button = m_chooser.GetButtonRect();
    m_painter.DrawSplitText(item.hDC, {0, 0, button.left, item.rcItem.bottom}, GetWindowTextW(Handle()), kLabelIndent);
    m_arrow.Draw(item.hDC, {button.left + (Width(button) - m_arrow.GetSize().cx) / 2,
                            button.top + (Height(button) - m_arrow.GetSize().cy) / 2});
}

LRESULT StartUpDlg::ListBox::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    // It holds the mouse, so nobody is asked for a cursor.
    if (const RECT client = ClientRectOf(Handle()); message == WM_MOUSEMOVE)
        SetCursor(LoadCursorW(nullptr, PtInRect(&client, PointFromLParam(lParam)) ? IDC_HAND : IDC_ARROW));
    return WindowObject::OnMessage(message, wParam, lParam);
}

StartUpDlg::ComboBox::ComboBox(HWND combo, const std::vector<OfferedBase>& bases)
    : m_linkItem(static_cast<int>(bases.size())) {
    SubclassWindow(combo);
    m_list.SubclassWindow(InfoOf(combo).hwndList);

    const auto add = [&](const std::wstring& text) {
        SendMessageW(combo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    };
    for (const OfferedBase& base : bases)
        add(base.title);
    add(LoadStringResource(SplashText::kOtherCitiesAt) + LoadStringResource(SplashText::kSiteName));
    SendMessageW(combo, CB_SETCURSEL, m_city, 0);
}

RECT StartUpDlg::ComboBox::GetButtonRect() const {
    return InfoOf(Handle()).rcButton;
}

std::optional<LRESULT> StartUpDlg::ComboBox::OnReflected(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_COMMAND: return HIWORD(wParam) == CBN_SELENDOK && OnSelected() ? std::optional<LRESULT>(0) : std::nullopt;
    case WM_MEASUREITEM: {
        auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
        const int height = m_listPainter.GetTextHeight();
        item.itemHeight = static_cast<int>(item.itemID) == m_linkItem ? height * 3 / 2 : height;
        return TRUE;
    }
    case WM_DRAWITEM: DrawItem(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam)); return TRUE;
    default: return std::nullopt;
    }
}

bool StartUpDlg::ComboBox::OnSelected() {
    const auto selected = static_cast<int>(SendMessageW(Handle(), CB_GETCURSEL, 0, 0));
    if (selected != m_linkItem) {
        m_city = selected;
        return false;
    }

    SendMessageW(Handle(), CB_SETCURSEL, m_city, 0);
    if (SendMessageW(Handle(), CB_GETDROPPEDSTATE, 0, 0))
        OpenUrl(L"http://" + GetProductAddress(ProductAddress::Site));
    return true;
}

void StartUpDlg::ComboBox::DrawItem(const DRAWITEMSTRUCT& item) const {
    std::wstring text;
    SendMessageW(Handle(), CB_GETLBTEXT, item.itemID, reinterpret_cast<LPARAM>(&text));
    if (item.itemState & ODS_COMBOBOXEDIT)
        return m_fieldPainter.DrawSplitText(item.hDC, item.rcItem, text, kFieldIndent);

    // Above the link, half a line is kept for a rule.
    RECT line = item.rcItem;
    line.top = line.bottom - m_listPainter.GetTextHeight();
    FillSolidRect(item.hDC, item.rcItem, GetSysColor(COLOR_WINDOW));
    if (item.itemState & ODS_SELECTED)
        FillSolidRect(item.hDC, line, GetSysColor(COLOR_HIGHLIGHT));
    if (static_cast<int>(item.itemID) != m_linkItem)
        return m_listPainter.DrawSplitText(item.hDC, line, text, kListIndent);

    InflateRect(&line, -kListIndent, 0);
    const int rule = (item.rcItem.top + line.top) / 2;
    FillSolidRect(item.hDC, {line.left, rule, line.right, rule + 1}, GetSplashColour(L"ListRule"));
    DrawLink(item.hDC, line);
}

void StartUpDlg::ComboBox::DrawLink(HDC dc, const RECT& rect) const {
    const jqMap::GdiObject underlined = MakeSplashFont(L"Arial", kListFontHeight, FW_NORMAL, true);
    RECT rest = rect;
    DrawRun(dc, rest, LoadStringResource(SplashText::kOtherCitiesAt), m_listPainter.GetFirstFont(), L"CityName");
    DrawRun(dc, rest, LoadStringResource(SplashText::kSiteName), underlined.get(), L"Link");
}

LRESULT StartUpDlg::Progress::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_LBUTTONUP && message != WM_RBUTTONUP)
        return WindowObject::OnMessage(message, wParam, lParam);
    return SendMessageW(GetParent(Handle()), WM_COMMAND, IDOK, 0);
}
