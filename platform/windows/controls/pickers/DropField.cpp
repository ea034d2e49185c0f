#include "platform/windows/controls/pickers/DropField.h"

#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/WindowParts.h"
#include "platform/windows/controls/Popups.h"

namespace Platform {
namespace {

constexpr int kButtonWidth = 22;
constexpr int kTextMargin = 6;

bool IsPress(UINT message) {
    return message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK || message == WM_RBUTTONDOWN ||
           message == WM_MBUTTONDOWN;
}

bool IsOutside(HWND window, POINT point) {
    RECT rect;
    GetWindowRect(window, &rect);
    ClientToScreen(window, &point);
    return !PtInRect(&rect, point);
}

} // namespace

LRESULT DropField::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (HandleKey(message, wParam))
        return 0;
    switch (message) {
    case WM_GETDLGCODE: return DLGC_WANTARROWS | DLGC_WANTCHARS | ExtraDialogCode(wParam);
    case WM_GETPARTS: PartsOf(lParam).push_back({.rect = Client(), .focused = m_focused}); break;
    case WM_LBUTTONDOWN: OnPress(PointFromLParam(lParam)); break;
    case WM_COMMAND: OnEditorEvent(HIWORD(wParam)); break;
    case WM_SETFOCUS:
        if (EditorWindow()) {
            SendMessageW(EditorWindow(), EM_SETSEL, 0, -1);
            SetFocus(EditorWindow());
        }
        [[fallthrough]];
    case WM_KILLFOCUS: NoteFocus(); break;
    case WM_SIZE: PlaceEditor(); break;
    case WM_ENABLE:
        Close();
        EnableWindow(EditorWindow(), static_cast<BOOL>(wParam));
        break;
    case WM_SETFONT:
        SendMessageW(EditorWindow(), message, wParam, lParam);
        SendMessageW(PopupWindow(), message, wParam, lParam);
        break;
    }
    return Control::OnMessage(message, wParam, lParam);
}

void DropField::CreatePopup(const std::wstring& baseClass, DWORD style) {
    m_popup.Create({.style = WS_POPUP | WS_BORDER | style,
                    .exStyle = kPopupExStyle,
                    .parent = m_window,
                    .classStyle = 0,
                    .baseClass = baseClass});
}

void DropField::Open(SIZE size, bool alignRight) {
    Show(m_dropped, true);
    DropPopup(PopupWindow(), m_window, {size.cx + 2 * kRoundedBorderWidth, size.cy + 2 * kRoundedBorderWidth},
              alignRight);
}

void DropField::Close() {
    if (!m_dropped)
        return;
    Show(m_dropped, false);
    ShowWindow(PopupWindow(), SW_HIDE);
    OnClosed();
}

void DropField::CreateEditor(int left) {
    m_editorLeft = left;
    m_editor.Create({.text = GetWindowTextW(m_window),
                     .style = WS_CHILD | WS_VISIBLE | (Style() & WS_DISABLED),
                     .parent = m_window,
                     .baseClass = WC_EDIT});
}

void DropField::SetEditorText(const std::wstring& text) {
    m_settingText = true;
    SetWindowTextW(EditorWindow(), text.c_str());
    SendMessageW(EditorWindow(), EM_SETSEL, 0, -1);
    m_settingText = false;
}

RECT DropField::ButtonRect() const {
    const RECT client = Client();
    return {client.right - kButtonWidth, 0, client.right, client.bottom};
}

RECT DropField::ContentRect() const {
    return {kTextMargin, kRoundedBorderWidth, ButtonRect().left, Client().bottom - kRoundedBorderWidth};
}

void DropField::PaintEmptyField(HDC dc) const {
    Mood mood = CurrentMood();
    mood.focused = m_focused;
    PaintBackground(dc, Client(), WM_CTLCOLORBTN);
    PaintField(dc, Client(), mood, Background());
    if (PopupWindow())
        PaintChevron(dc, CentreOf(ButtonRect()), m_dropped ? Direction::Up : Direction::Down,
                     TextColour(GetControlColours().mutedText));
}

LRESULT DropField::ExtraDialogCode(WPARAM key) const {
    const bool closes = key == VK_RETURN || key == VK_TAB || key == VK_ESCAPE || key == VK_F4;
    const bool isOwn = m_dropped ? closes : PopupWindow() && key == VK_F4;
    return isOwn ? DLGC_WANTALLKEYS : 0;
}

bool DropField::HandleKey(UINT message, WPARAM key) {
    const bool toggles =
        message == WM_KEYDOWN ? key == VK_F4 : message == WM_SYSKEYDOWN && (key == VK_DOWN || key == VK_UP);
    if (m_dropped && message == WM_KEYDOWN && key == VK_TAB)
        LeaveByTab();
    else if (m_dropped && (toggles || (message == WM_KEYDOWN && key == VK_ESCAPE)))
        Close();
    else if (toggles && PopupWindow())
        Drop();
    else
        return message == WM_KEYDOWN && OnKey(key);
    return true;
}

/// The key comes again for the dialog, since the choice may enable the control that is next.
void DropField::LeaveByTab() {
    const HWND focus = GetFocus();
    TakeOffer();
    Close();
    PostMessageW(focus, WM_KEYDOWN, VK_TAB, 0);
}

void DropField::OnPress(POINT point) {
    SetFocus(m_window);
    if (const RECT button = ButtonRect(); PopupWindow() && PtInRect(&button, point))
        Drop();
    else
        OnPressInField(point);
}

void DropField::OnEditorEvent(int event) {
    if (event != EN_CHANGE)
        NoteFocus();
    else if (!m_settingText)
        OnEdited();
}

void DropField::NoteFocus() {
    const bool focused = HasFocus() || IsChild(m_window, GetFocus());
    if (focused == m_focused)
        return;
    Show(m_focused, focused);
    Close();
    OnFocusChanged(focused);
}

void DropField::PlaceEditor() const {
    const RECT content = ContentRect();
    MoveWindow(EditorWindow(), content.left + m_editorLeft, content.top, Width(content) - m_editorLeft, Height(content),
               TRUE);
}

LRESULT DropField::Popup::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const std::shared_ptr<Control> keptAlive = FindControl(m_field.m_window);
    if (message == WM_CAPTURECHANGED || (IsPress(message) && IsOutside(Handle(), PointFromLParam(lParam)))) {
        m_field.Close();
        return 0;
    }
    const std::optional<LRESULT> answer = m_field.OnPopupMessage(message, wParam, lParam);
    return answer ? *answer : WindowObject::OnMessage(message, wParam, lParam);
}

std::optional<LRESULT> DropField::Popup::OnReflected(UINT message, WPARAM wParam, LPARAM lParam) {
    const std::shared_ptr<Control> keptAlive = FindControl(m_field.m_window);
    return m_field.OnPopupNotice(message, wParam, lParam);
}

LRESULT DropField::Editor::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const std::shared_ptr<Control> keptAlive = FindControl(m_field.m_window);
    if (m_field.HandleKey(message, wParam))
        return 0;
    const LRESULT answer = WindowObject::OnMessage(message, wParam, lParam);
    return message == WM_GETDLGCODE ? answer | m_field.ExtraDialogCode(wParam) : answer;
}

} // namespace Platform
