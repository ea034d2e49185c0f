#include "platform/ribbon/input/BarTracker.h"

#include "platform/ribbon/CXTPRibbonBar.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/Swipe.h"

namespace Platform {
namespace {

bool IsModifier(WPARAM key) {
    return key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU;
}

bool IsFunctionKey(WPARAM key) {
    return key >= VK_F1 && key <= VK_F12;
}

/// A key that a text field needs, whatever accelerators the program has.
bool IsEditingKey(WPARAM key) {
    if (!IsKeyHeld(VK_CONTROL))
        return !IsFunctionKey(key);
    constexpr int kWithControl[] = {'A',      'C',     'V',    'X',     'Y',       'Z',      VK_LEFT,
                                    VK_RIGHT, VK_HOME, VK_END, VK_BACK, VK_INSERT, VK_DELETE};
    return std::ranges::find(kWithControl, static_cast<int>(key)) != std::end(kWithControl);
}

void Deliver(const MSG& message) {
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

} // namespace

bool IsInWindow(HWND window, HWND ancestor) {
    return window && ancestor && (window == ancestor || IsChild(ancestor, window));
}

BarTracker::BarTracker(CXTPCommandBars& commandBars)
    : m_commandBars(commandBars), m_siteWatch(commandBars.GetSite(), std::bind_front(&BarTracker::OnSiteMessage, this)),
      m_hook(std::bind_front(&BarTracker::OnInput, this)) {}

void BarTracker::Add(CXTPCommandBar& bar) {
    m_bars.push_back(&bar);
    if (bar.IsPopup())
        m_secondClickGuard.emplace();
}

void BarTracker::Remove(CXTPCommandBar& bar) {
    std::erase(m_bars, &bar);
    if (m_bars.empty())
        SetUsingKeyboard(false);
}

void BarTracker::SetUsingKeyboard(bool usingKeyboard) {
    if (std::exchange(m_usingKeyboard, usingKeyboard) != usingKeyboard)
        std::ranges::for_each(m_commandBars.GetBars(), &CXTPCommandBar::Redraw);
}

void BarTracker::CloseAbove(const CXTPCommandBar& bar) {
    for (auto found = std::ranges::find(m_bars, &bar); m_bars.end() - found > 1;
         found = std::ranges::find(m_bars, &bar))
        if (!found[1]->SetTrackingMode(false))
            return;
}

void BarTracker::CloseAll() {
    if (m_givingFocusBack) // the window that gets it may well ask for this
        return;
    m_leftField = nullptr;
    while (!m_bars.empty() && m_bars.front()->SetTrackingMode(false)) {
    }
}

void BarTracker::Leave() {
    const HWND field = m_leftField;
    CloseAll();
    if (IsWindowVisible(field) && IsWindowEnabled(field))
        SetFocus(field);
}

void BarTracker::NoteFocusOrigin(HWND window) {
    if (IsInWindow(window, m_commandBars.GetSite()) && !IsOnAnyBar(window))
        m_focusOrigin = window;
}

void BarTracker::GiveFocusBack() {
    const HWND site = m_commandBars.GetSite();
    if (GetActiveWindow() != site) // setting the focus would activate it again
        return;

    m_givingFocusBack = true;
    const bool usable = IsWindowVisible(m_focusOrigin) && IsWindowEnabled(m_focusOrigin);
    Ribbon::Guarded(&m_commandBars, [&] { SetFocus(usable ? m_focusOrigin : site); });
    m_givingFocusBack = false;
}

void BarTracker::Click(CXTPControl& control, POINT point) {
    const CXTPControlPtr alive = control.shared_from_this();
    if (m_isSecondClick && HasSwitched(control)) {
        if (IsWindowVisible(m_lastClick.activeAfter))
            SetActiveWindow(m_lastClick.activeAfter);
        return;
    }

    m_lastClick = {alive, control.IsChecked()};
    const HWND site = m_commandBars.GetSite();
    control.OnClick(point);
    if (IsWindow(site)) // else this may be gone
        m_lastClick.activeAfter = GetActiveWindow();
}

bool BarTracker::HasSwitched(CXTPControl& control) const {
    if (m_lastClick.control.lock().get() != &control || control.GetKind() != ControlKind::Button)
        return false;
    control.OnIdleUpdate();
    return control.IsChecked() != m_lastClick.wasChecked;
}

bool BarTracker::OnInput(const MSG& message) {
    if (message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK)
        m_isSecondClick = message.message == WM_LBUTTONDBLCLK;
    if (const HWND capture = GetCapture(); capture && !IsOnAnyBar(capture)) { // another's drag or menu
        m_altAlone = false;
        return false;
    }

    switch (message.message) {
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN: return OnKeyDown(message);
    case WM_KEYUP:
    case WM_SYSKEYUP: return OnKeyUp(message);
    case WM_CHAR: return OnCharacter(message);
    case WM_MOUSEWHEEL:
    case WM_SWIPE: return OnWheel(message);
    case WM_MOUSEMOVE: OnPointerMove(message.hwnd, message.pt); break;
    case WM_MOUSELEAVE:
        if (message.hwnd == m_pointerWindow)
            OnPointerMove(nullptr, {});
        break;
    case WM_NCLBUTTONDOWN:
    case WM_NCRBUTTONDOWN:
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
    case WM_RBUTTONDBLCLK:
    case WM_MBUTTONDOWN:
    case WM_MBUTTONDBLCLK: OnButtonDown(message.hwnd); break;
    }
    return false;
}

void BarTracker::OnSiteMessage(UINT message, WPARAM wParam) {
    const bool deactivated =
        (message == WM_ACTIVATE && LOWORD(wParam) == WA_INACTIVE) || (message == WM_ACTIVATEAPP && !wParam);
    if (deactivated)
        m_altAlone = false;

    if (deactivated || message == WM_MOVE || message == WM_SIZE)
        ClosePopups();
    else if (message == WM_DESTROY || (message == WM_ENABLE && !wParam && !IsTypingInField()))
        CloseAll();
}

/// A field on the ribbon keeps the focus.
void BarTracker::ClosePopups() {
    if (m_bars.empty())
        return;

    const CXTPControl* selected = m_bars.front()->GetSelected();
    if (!m_bars.front()->IsPopup() && selected && selected->GetHostedWindow())
        CloseAbove(*m_bars.front());
    else
        CloseAll();
}

void BarTracker::OnPointerMove(HWND window, POINT screenPoint) {
    m_pointerWindow = window;

    CXTPCommandBar* underPointer = nullptr;
    const auto& bars = m_commandBars.GetBars();
    for (std::size_t index = 0; index < bars.size(); ++index) {
        if (IsInWindow(window, bars[index]->Handle()))
            underPointer = bars[index];
        else if (bars[index]->Handle())
            bars[index]->OnPointer(std::nullopt);
    }
    if (!underPointer)
        return;

    const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, window};
    TrackMouseEvent(&request);
    ScreenToClient(underPointer->Handle(), &screenPoint);
    underPointer->OnPointer(screenPoint);
}

/// A click on a tracking bar's own window is that bar's matter.
void BarTracker::OnButtonDown(HWND window) {
    m_altAlone = false;
    m_leftField = nullptr;
    SetUsingKeyboard(false);
    if (std::ranges::any_of(m_trusted, [&](HWND trusted) { return IsInWindow(window, trusted); }))
        return;

    const auto found = std::ranges::find_if(m_bars, [&](const auto* bar) { return IsInWindow(window, bar->Handle()); });
    if (found == m_bars.end())
        CloseAll();
    else if (window != (*found)->Handle() || !(*found)->GetPoppedUp())
        CloseAbove(**found);
}

/// Nothing scrolls away under an open popup.
bool BarTracker::OnWheel(const MSG& message) {
    m_altAlone = false;
    if (m_bars.empty())
        return false;

    const bool popupIsOpen = m_bars.back()->IsPopup();
    const HWND window = WindowFromPoint(PointFromLParam(message.lParam)); // where a finger came down, not where it is
    const bool trusted = std::ranges::any_of(m_trusted, [&](HWND each) { return IsInWindow(window, each); });
    const bool isBelowPopup = popupIsOpen && !trusted && !IsOnAnyBar(window);
    if (message.message == WM_SWIPE) {
        const bool isFinger = message.wParam & MK_LBUTTON;
        if (isBelowPopup && isFinger) // like a mouse that is pressed there and drags
            OnButtonDown(window);
        return isBelowPopup && !isFinger;
    }

    if (CXTPControl* control = FocusedControl(); control && (popupIsOpen || IsOnAnyBar(message.hwnd))) {
        bool used = false;
        Ribbon::Guarded(&m_commandBars,
                        [&] { used = control->OnHookMouseWheel(GET_WHEEL_DELTA_WPARAM(message.wParam)); });
        if (used)
            return true;
    }

    if (popupIsOpen && !isBelowPopup)
        SendMessageW(window, WM_MOUSEWHEEL, message.wParam, message.lParam);
    return popupIsOpen;
}

bool BarTracker::OnKeyDown(const MSG& message) {
    const WPARAM key = message.wParam;
    const bool plain = !IsKeyHeld(VK_SHIFT) && !IsKeyHeld(VK_CONTROL);
    m_altAlone = key == VK_MENU && plain;
    if (IsModifier(key))
        return false;
    if (key == VK_F10 && plain && !IsKeyHeld(VK_MENU))
        return ToggleRibbon();
    if (IsTracking())
        return OnKeyWhileTracking(message);

    CXTPRibbonBar* ribbon = UsableRibbon();
    return ribbon && message.message == WM_SYSKEYDOWN && ribbon->OnMnemonic(message);
}

bool BarTracker::OnKeyUp(const MSG& message) {
    if (message.wParam == VK_MENU && std::exchange(m_altAlone, false))
        return ToggleRibbon();
    return message.wParam == VK_APPS && IsTracking() && !IsTypingInField();
}

bool BarTracker::OnCharacter(const MSG& message) {
    if (!IsTracking())
        return false;

    if (IsTypingInField())
        DispatchMessageW(&message);
    else
        m_bars.back()->OnMnemonic(message);
    return true;
}

bool BarTracker::OnKeyWhileTracking(const MSG& message) {
    CXTPCommandBar& bar = *m_bars.back();
    const HWND barWindow = bar.Handle();

    KeyResult result = KeyResult::NotHandled;
    if (CXTPControl* control = FocusedControl()) {
        const CXTPControlPtr alive = control->shared_from_this();
        Ribbon::Guarded(&m_commandBars, [&] { result = control->OnHookKeyDown(message.wParam, message.lParam); });
    }
    if (result == KeyResult::Handled || !IsWindow(barWindow))
        return true;

    if (message.message == WM_SYSKEYDOWN)
        return bar.OnMnemonic(message);
    if (result == KeyResult::ToWindow && IsTypingInField()) {
        if (!IsEditingKey(message.wParam))
            return false;
        Deliver(message);
        return true;
    }

    if (bar.IsTracking())
        SetUsingKeyboard(true);
    return bar.OnKeyDown(message.wParam) || OnKeyLeftByBar(bar, message);
}

bool BarTracker::OnKeyLeftByBar(CXTPCommandBar& bar, const MSG& message) {
    if (IsKeyHeld(VK_CONTROL) || IsFunctionKey(message.wParam)) { // it may be an accelerator
        Leave();
        return false;
    }
    if (IsTypingInField())
        Deliver(message);
    else
        bar.OnMnemonic(message);
    return true;
}

bool BarTracker::ToggleRibbon() {
    const bool inFieldOnly = m_bars.size() == 1 && !m_bars.front()->IsPopup() && IsTypingInField();
    if (IsTracking() && !inFieldOnly) {
        Leave();
        return true;
    }

    CXTPRibbonBar* ribbon = UsableRibbon();
    if (!ribbon)
        return false;
    const HWND field = inFieldOnly ? GetFocus() : nullptr;
    ribbon->EnterByKeyboard();
    m_leftField = field;
    return true;
}

CXTPRibbonBar* BarTracker::UsableRibbon() const {
    CXTPRibbonBar* ribbon = m_commandBars.GetRibbonBar();
    const HWND site = m_commandBars.GetSite();
    const bool usable =
        ribbon && IsWindowVisible(ribbon->Handle()) && GetActiveWindow() == site && IsWindowEnabled(site);
    return usable ? ribbon : nullptr;
}

/// A combo box keeps the keys while its list is open.
CXTPControl* BarTracker::FocusedControl() const {
    if (m_bars.empty())
        return nullptr;

    const CXTPCommandBar& bar = *m_bars.back();
    if (CXTPControl* parent = bar.GetParentControl(); parent && parent->GetKind() == ControlKind::ComboBox)
        return parent;
    return bar.GetSelected() && bar.GetSelected()->IsFocused() ? bar.GetSelected() : nullptr;
}

bool BarTracker::IsTypingInField() const {
    const CXTPControl* control = FocusedControl();
    return control && IsInWindow(GetFocus(), control->GetHostedWindow());
}

bool BarTracker::IsOnAnyBar(HWND window) const {
    return std::ranges::any_of(m_commandBars.GetBars(),
                               [&](const auto* bar) { return IsInWindow(window, bar->Handle()); });
}

} // namespace Platform
