#include "map/view/callouts/JQCallout.h"

#include "map/view/ViewGeometry.h"
#include "map/view/callouts/CalloutTabControl.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/Windows.h"

namespace jqMap {
namespace {

void ShowCursor(int id) {
    SetCursor(LoadCursorW(nullptr, id));
}

POINT ToClient(HWND window, POINT point) {
    ScreenToClient(window, &point);
    return point;
}

} // namespace

bool JQCallout::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_helper || !m_placed || !m_window)
        return false;
    if (message == WM_GETPARTS && m_visible)
        AddParts(PartsOf(lParam));
    if (m_dragMode != DragMode::None)
        return OnDragMessage(message, PointFromLParam(lParam));
    if (message == WM_CAPTURECHANGED && std::exchange(m_tabHoldsMouse, false))
        m_tabs->CancelPress();
    const bool mouse = (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST) || message == WM_SWIPE;
    if ((!mouse && message != WM_SETCURSOR) || IsMouseTaken())
        return false;
    LayoutIfPending();
    if (OfferToTabs(message, wParam, lParam))
        return true;
    if (message == WM_SETCURSOR)
        return OnSetCursor();
    if (message == WM_SWIPE)
        return false;
    const POINT point = PointFromLParam(lParam);
    return m_visible && OnMouseMessage(message, wParam, message == WM_MOUSEWHEEL ? ToClient(m_window, point) : point);
}

void JQCallout::AddParts(WindowParts& parts) const {
    constexpr int kAnchorReach = 2;
    const RECT anchor =
        Grown({m_anchorPixel.x, m_anchorPixel.y, m_anchorPixel.x + 1, m_anchorPixel.y + 1}, kAnchorReach);
    parts.push_back({.rect = anchor, .tag = L"Callout.Anchor"});
    parts.push_back({.rect = m_outerRect, .tag = L"Callout"});
    parts.push_back({.rect = m_gripRect, .tag = L"Callout.Grip"});
    parts.push_back({.rect = m_menuButtonRect, .tag = L"Callout.Menu", .checked = m_menuOpen});

    for (int index = 0; index < GetButtonCount(); ++index)
        parts.push_back({.rect = GetButtonRect(index),
                         .tag = std::wstring(L"Callout.Button") + std::to_wstring(index),
                         .checked = IsButtonToggled(index)});
    for (const auto& [id, tab] : m_tabs->GetTabs())
        parts.push_back({.rect = tab->GetHeaderRect(), .tag = L"Callout.Tab", .checked = id == GetActiveTab()});
    if (const auto active = GetTab(GetActiveTab()))
        active->GetElement().AddParts(parts, {m_contentRect.left, m_contentRect.top});
}

/// A drag that began elsewhere, of a search circle's handle for one, passes over the callout.
bool JQCallout::IsMouseTaken() const {
    return GetCapture() == m_window && !m_tabHoldsMouse;
}

bool JQCallout::OfferToTabs(UINT message, WPARAM wParam, LPARAM lParam) {
    // The release of a pressed button is the button's, also over a header or a link.
    if (m_hotButtonPressed)
        return false;
    m_tabs->SetOwner(this);
    return m_tabs->ProcessMessage(message, wParam, lParam);
}

void JQCallout::OnPagePressed(bool pressed) {
    if (pressed == m_tabHoldsMouse)
        return;
    if (pressed)
        m_host->SetCaptureElement(*this);
    m_tabHoldsMouse = pressed;
    if (!pressed)
        m_host->ReleaseCaptureElement();
}

bool JQCallout::OnSetCursor() {
    POINT pointer{};
    GetCursorPos(&pointer);
    pointer = ToClient(m_window, pointer);
    if (m_hotButton == kNoButton && !PtInRect(&m_outerRect, pointer))
        return false;
    ShowCursor(PtInRect(&m_gripRect, pointer) ? IDC_SIZENWSE : IDC_ARROW);
    return true;
}

bool JQCallout::OnMouseMessage(UINT message, WPARAM keys, POINT point) {
    if (m_hotButton == kNoButton && !PtInRect(&m_outerRect, point)) {
        // The pointer may have left in one jump, or with the menu button pressed.
        TrackHover(point);
        SetMenuButtonState(kButtonPressed, false);
        return false;
    }
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(point, keys); break;
    case WM_LBUTTONDOWN: OnLButtonDown(point); break;
    case WM_LBUTTONUP: OnLButtonUp(point); break;
    }
    return true;
}

void JQCallout::OnMouseMove(POINT point, WPARAM keys) {
    if (PtInRect(&m_gripRect, point))
        ShowCursor(IDC_SIZENWSE);
    else if (!PtInRect(&m_contentRect, point))
        ShowCursor(IDC_ARROW);
    else // WM_SETCURSOR came before this move, when the page still had the cursor of the last one.
        m_tabs->ProcessMessage(WM_SETCURSOR, 0, 0);
    TrackHover(point);
    if (!m_hotButtonPressed || !(keys & MK_LBUTTON))
        SetHotButton(HitTestButtons(point), false);
}

void JQCallout::TrackHover(POINT point) {
    SetMenuButtonState(kButtonHot, PtInRect(&m_menuButtonRect, point));
    if (const int tab = m_tabs->HitTestStrip(point); std::exchange(m_hoveredTab, tab) != tab)
        Repaint(m_tabs->GetStripRect(), false);
}

void JQCallout::OnLButtonDown(POINT point) {
    m_host->BringGraphicToFront(*this);
    Repaint(GetPaintedRect(), false);
    const bool pressesMenu = PtInRect(&m_menuButtonRect, point) && !(m_menuButtonState & kButtonPressed);
    SetMenuButtonState(kButtonPressed, pressesMenu);
    if (pressesMenu)
        return;
    if (const int button = HitTestButtons(point); button != kNoButton)
        SetHotButton(button, true);
    else
        StartDrag(point);
}

void JQCallout::OnLButtonUp(POINT point) {
    const int hot = m_hotButton;
    // An open menu keeps the press that ends it, and the release must not open it again.
    const bool menuPressed = m_menuButtonState & kButtonPressed;
    SetHotButton(kNoButton, false);
    SetMenuButtonState(kButtonPressed, false);
    // Either may be the end of the callout.
    if (hot != kNoButton && hot == HitTestButtons(point))
        ClickButton(hot);
    else if (menuPressed && PtInRect(&m_menuButtonRect, point))
        ShowMenu();
}

void JQCallout::ShowMenu() {
    POINT origin{};
    ClientToScreen(m_window, &origin);
    const RECT button = Moved(m_menuButtonRect, origin.x, origin.y);
    std::shared_ptr(m_helper)->ShowCalloutMenu(button.left, button.bottom, button, *this);
}

int JQCallout::HitTestButtons(POINT point) const {
    for (int index = 0; index < GetButtonCount(); ++index)
        if (PtInRect(&m_buttons[index].rect, point))
            return index;
    return kNoButton;
}

void JQCallout::SetHotButton(int index, bool pressed) {
    if (index == m_hotButton && pressed == m_hotButtonPressed)
        return;
    const int previous = std::exchange(m_hotButton, index);
    m_hotButtonPressed = pressed;
    Repaint(Joined(GetButtonRect(previous), GetButtonRect(index)), true);
}

void JQCallout::SetMenuButtonState(unsigned bit, bool on) {
    const unsigned state = on ? m_menuButtonState | bit : m_menuButtonState & ~bit;
    if (std::exchange(m_menuButtonState, state) != state)
        Repaint(m_menuButtonRect, true);
}

void JQCallout::StartDrag(POINT point) {
    m_host->SetCaptureElement(*this);
    m_dragMode = PtInRect(&m_gripRect, point) ? DragMode::Resizing : DragMode::Moving;
    m_lastPointer = point;
    m_grabOffset = {m_gripRect.right - point.x, m_gripRect.bottom - point.y};
    if (m_dragMode == DragMode::Resizing)
        ShowCursor(IDC_SIZENWSE);
}

void JQCallout::EndDrag() {
    m_dragMode = DragMode::None;
    m_host->ReleaseCaptureElement();
    ShowCursor(IDC_ARROW);
}

bool JQCallout::OnDragMessage(UINT message, POINT point) {
    if (m_dragMode == DragMode::Resizing && (message == WM_SETCURSOR || message == WM_MOUSEMOVE))
        ShowCursor(IDC_SIZENWSE);
    switch (message) {
    case WM_SETCURSOR: return true;
    case WM_MOUSEMOVE: DragTo(point); return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONUP:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONUP: EndDrag(); return true;
    case WM_CAPTURECHANGED: m_dragMode = DragMode::None; return false;
    default: return false;
    }
}

void JQCallout::DragTo(POINT point) {
    if (m_dragMode == DragMode::Resizing) {
        ResizeTo(point.x, point.y);
        m_resizedByUser = true;
        return;
    }
    const POINT moved = MoveBy(point.x - m_lastPointer.x, point.y - m_lastPointer.y, true);
    m_lastPointer = {m_lastPointer.x + moved.x, m_lastPointer.y + moved.y};
}

bool JQCallout::GetToolTip(POINT point, ToolTipInfo& tip) {
    if (!m_placed)
        return false;
    if (const auto tab = GetTab(m_tabs->HitTestStrip(point)); tab && !tab->GetDescription().empty()) {
        tip = {tab->GetTitle(), tab->GetDescription(), tab->GetImage(), tab->GetHeaderRect()};
        return true;
    }
    if (const auto tab = GetTab(GetActiveTab()); tab && tab->GetToolTipAt(point, tip))
        return true;
    if (!PtInRect(&m_outerRect, point))
        return false;
    if (!m_helper || !m_helper->GetCutText(*this, point, tip))
        tip = {};
    return true;
}

} // namespace jqMap
