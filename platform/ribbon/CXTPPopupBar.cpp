#include "platform/ribbon/CXTPPopupBar.h"

#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/CXTPControlPopup.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/input/Navigation.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/sync/Clock.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/ThreadLoop.h"
#include "platform/windows/controls/Popups.h"
#include "platform/windows/menu/Menu.h"
#include "platform/windows/queue/ThreadQueue.h"
#include "platform/windows/tree/Placement.h"

using namespace Platform::Ribbon;

namespace {

constexpr UINT_PTR kSubMenuTimer = 1;
constexpr UINT kSubMenuDelay = 250;
constexpr int kUnfoldingSteps = 5;
constexpr DWORD kUnfoldingStepTime = 20;
constexpr int kRowsInNotch = 3;

CXTPControlPtr ControlOf(const Platform::MenuItem& item) {
    CXTPControlPtr control;
    if (const HMENU subMenu = item.SubMenu()) {
        control = MakeControl<CXTPControlPopup>();
        control->GetCommandBar()->LoadMenu(subMenu);
    } else {
        control = MakeControl<CXTPControlButton>();
        control->SetID(static_cast<UINT>(item.id));
    }

    control->SetCaption(item.label);
    control->SetShortcutText(item.shortcut);
    control->SetImage(CXTPImage::FromIcon(item.icon));
    control->SetEnabled(!(item.flags & MF_GRAYED));
    control->SetChecked(item.flags & MF_CHECKED);
    control->SetFlags(xtpFlagManualUpdate);
    return control;
}

struct MenuRow {
    CXTPControl* control;
    int top;
    SIZE size;
};

/// The separator of a hidden item goes to the next visible one.
std::vector<MenuRow> MenuRows(HDC dc, const CXTPControls& controls) {
    std::vector<MenuRow> rows;
    int top = kMenuPadding;
    bool separator = false;
    for (const CXTPControlPtr& control : controls) {
        separator |= control->HasSeparatorBefore();
        if (!control->IsVisible())
            continue;
        if (std::exchange(separator, false) && !rows.empty())
            top += kSeparatorThickness;

        rows.push_back({control.get(), top, SizeOf(dc, *control)});
        top += rows.back().size.cy;
    }
    return rows;
}

/// A menu that lies left of its parent has its own submenus on the left too, or they would cover that parent.
bool OpensLeft(const CXTPControl* control) {
    const CXTPCommandBar* menu = control ? control->GetParent() : nullptr;
    const CXTPControl* opener = menu ? menu->GetParentControl() : nullptr;
    RECT rect;
    return opener && opener->GetPlace() == ControlPlace::Menu && GetWindowRect(menu->Handle(), &rect) &&
           rect.left < opener->GetScreenRect().left;
}

RECT AnchorAt(int x, int y, const RECT* exclude) {
    if (!exclude || IsRectEmpty(exclude))
        return {x, y, x, y};
    return {x, std::min(y, exclude->top), x, std::max(y, exclude->bottom)};
}

} // namespace

CXTPPopupBar::CXTPPopupBar(CXTPCommandBars* commandBars) : CXTPPopupBar(commandBars, ControlPlace::Menu) {}

CXTPPopupBar::CXTPPopupBar(CXTPCommandBars* commandBars, ControlPlace place) : CXTPCommandBar(place), m_place(place) {
    SetCommandBars(commandBars);
}

CXTPPopupBar::~CXTPPopupBar() {
    Shut();
}

std::shared_ptr<CXTPPopupBar> CXTPPopupBar::Clone() const {
    const auto clone = std::make_shared<CXTPPopupBar>(GetCommandBars());
    clone->m_width = m_width;
    for (const CXTPControlPtr& control : GetControls())
        clone->GetControls().Add(control->Clone(true));
    return clone;
}

void CXTPPopupBar::LoadMenu(HMENU menu) {
    GetControls().RemoveAll();

    bool separator = false;
    for (const Platform::MenuItem& item : Platform::MenuItems(menu)) {
        if (item.flags & MF_SEPARATOR)
            separator = true;
        else
            GetControls().Add(ControlOf(item)).SetSeparatorBefore(std::exchange(separator, false));
    }
}

void CXTPPopupBar::SetWidth(int width) {
    m_width = width;
    DelayLayout();
}

// Opening and closing

bool CXTPPopupBar::Popup(int x, int y, const RECT* exclude) {
    if (!GetCommandBars())
        return false;
    GetCommandBars()->ClosePopups();
    return Open({AnchorAt(x, y, exclude)}, nullptr);
}

UINT CXTPPopupBar::TrackPopupMenu(int x, int y, const RECT* exclude) {
    if (!GetCommandBars() || !Open({AnchorAt(x, y, exclude)}, nullptr))
        return 0;

    const std::shared_ptr<UINT> choice = m_choice = std::make_shared<UINT>(0);
    const HWND window = Handle(); // the bar may be gone when its window is
    Platform::WaitInLoop({.goesOn = [&] { return IsWindow(window); }, .owner = GetCommandBars()->GetSite()});
    if (IsWindow(window))
        Close();
    return *choice;
}

bool CXTPPopupBar::TakeChoice(const CXTPControl& control) {
    if (!m_choice)
        return false;
    *m_choice = control.GetID();
    Close();
    return true;
}

bool CXTPPopupBar::PopupFrom(CXTPControl& control) {
    Close();
    SetCommandBars(control.GetCommandBars());

    const bool beside = control.GetPlace() == ControlPlace::Menu && control.GetKind() != ControlKind::ComboBox;
    const RECT rect = control.GetScreenRect();
    return Open({beside ? Inflated(rect, 1, kMenuPadding) : Inflated(rect, 0, 1), beside}, &control);
}

bool CXTPPopupBar::Open(const Anchor& anchor, CXTPControl* parentControl) {
    if (Handle() || !GetCommandBars())
        return false;

    m_anchor = anchor;
    m_parentControl = parentControl;
    m_scrollOffset = 0;
    Guarded(GetCommandBars(), [&] { OnBeforePopup(); });
    OnIdleUpdate();

    const bool isList = parentControl && parentControl->GetKind() == ControlKind::ComboBox;
    const SIZE size = Measure(MeasuringDC());
    if (size.cx > 0 && size.cy > 0)
        Create({.style = WS_POPUP | WS_CLIPCHILDREN,
                .exStyle = Platform::kPopupExStyle | (IsMenu() && !isList ? WS_EX_MENU : 0),
                .rect = PlacePopup(size, anchor.rect, anchor.beside, OpensLeft(parentControl)),
                .parent = GetSite()});
    if (!SetTrackingMode(true)) {
        m_parentControl = nullptr;
        Destroy();
        return false;
    }

    GetCommandBars()->GetToolTipContext().HideTip();
    UpdateLayout();
    if (GetCommandBars()->IsAnimationEnabled() && !anchor.beside)
        Unfold();
    ShowWindow(Handle(), SW_SHOWNA);
    return true;
}

/// It takes its time inside the call, so that whoever has opened the popup finds it whole.
void CXTPPopupBar::Unfold() {
    RECT whole;
    GetWindowRect(Handle(), &whole);
    const bool upwards = whole.top < m_anchor.rect.top;

    m_unfolding = true;
    for (int step = 0; step <= kUnfoldingSteps; ++step) {
        const int height = Height(whole) * (step + 1) / (kUnfoldingSteps + 1);
        SetWindowPos(Handle(), nullptr, whole.left, upwards ? whole.bottom - height : whole.top, Width(whole), height,
                     SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
        UpdateWindow(Handle());
        if (step < kUnfoldingSteps)
            Sleep(kUnfoldingStepTime);
    }
    m_unfolding = false;
}

bool CXTPPopupBar::SetTrackingMode(bool tracking) {
    if (!CXTPCommandBar::SetTrackingMode(tracking))
        return false;
    if (tracking)
        return true;

    const CXTPControl* control = std::exchange(m_parentControl, nullptr);
    if (std::exchange(m_choice, nullptr))
        PostMessageW(nullptr, WM_NULL, 0, 0); // wakes the loop of TrackPopupMenu
    DestroyWindow();
    if (control && control->IsPoppedUp())
        control->GetParent()->ClosePopup();
    return true;
}

void CXTPPopupBar::DestroyWindow() {
    if (!m_beingDestroyed)
        Destroy();
}

// Layout

SIZE CXTPPopupBar::Measure(HDC dc) {
    const std::vector<MenuRow> rows = MenuRows(dc, GetControls());
    if (rows.empty()) // whoever has asked for a menu of its own waits for it to close
        return m_parentControl ? SIZE{} : SIZE{kNarrowestMenu, kMenuRowHeight};

    int width = kNarrowestMenu;
    for (const MenuRow& row : rows)
        width = std::max(width, std::min(row.size.cx, kWidestMenu) + 2 * kMenuPadding);
    return {m_width > 0 ? m_width : width, rows.back().top + rows.back().size.cy + kMenuPadding};
}

SIZE CXTPPopupBar::FitWindow(HDC dc) {
    const SIZE content = Measure(dc);
    const RECT wanted = PlacePopup(content, m_anchor.rect, m_anchor.beside, OpensLeft(m_parentControl));
    RECT present;
    GetWindowRect(Handle(), &present);
    if (wanted != present && !m_unfolding && !IsRectEmpty(&wanted))
        MoveWindow(Handle(), wanted.left, wanted.top, Width(wanted), Height(wanted), TRUE);

    m_scrollRange = content.cy - Height(wanted);
    m_scrollOffset = std::clamp(m_scrollOffset, 0, m_scrollRange);
    return {Width(wanted), Height(wanted)};
}

std::vector<CXTPControl*> CXTPPopupBar::Arrange(HDC dc, SIZE) {
    const int width = FitWindow(dc).cx - 2 * kMenuPadding;

    std::vector<CXTPControl*> shown;
    for (const MenuRow& row : MenuRows(dc, GetControls())) {
        row.control->SetRect(Platform::MakeRect({kMenuPadding, row.top - m_scrollOffset}, {width, row.size.cy}));
        shown.push_back(row.control);
    }
    return shown;
}

void CXTPPopupBar::DrawBackground(HDC dc, const RECT& client) {
    GetPaintManager().DrawPopupFrame(dc, client);
    if (!IsMenu())
        return;

    const CXTPControl* before = nullptr;
    for (const CXTPControl* control : GetShownControls()) {
        if (before && before->GetRect().bottom < control->GetRect().top)
            GetPaintManager().DrawSeparator(dc, *control);
        before = control;
    }
}

void CXTPPopupBar::DrawForeground(HDC dc, const RECT& client) {
    if (m_scrollRange > 0 && IsMenu())
        GetPaintManager().DrawMenuScrollSigns(dc, client, m_scrollOffset > 0, m_scrollOffset < m_scrollRange);
}

void CXTPPopupBar::ScrollTo(int offset) {
    offset = std::clamp(offset, 0, m_scrollRange);
    if (std::exchange(m_scrollOffset, offset) == offset)
        return;
    ClosePopup();
    DelayLayout();
}

/// With room for a neighbour, so that a pointer at the edge scrolls on.
void CXTPPopupBar::ScrollToSelection() {
    if (!GetSelected() || m_scrollRange == 0)
        return;

    UpdateLayout();
    RECT client;
    GetClientRect(Handle(), &client);
    const RECT wanted = Inflated(GetSelected()->GetRect(), 0, kMenuRowHeight);
    ScrollTo(m_scrollOffset + std::min(wanted.top, 0) + std::max(wanted.bottom - client.bottom, 0));
}

/// -1 for the upper sign, 1 for the lower, 0 for none.
int CXTPPopupBar::ScrollSignAt(POINT point) const {
    RECT client;
    GetClientRect(Handle(), &client);
    if (m_scrollOffset > 0 && point.y <= kScrollSignHeight)
        return -1;
    return m_scrollOffset < m_scrollRange && point.y >= client.bottom - 1 - kScrollSignHeight ? 1 : 0;
}

// Input

bool CXTPPopupBar::OnKeyDown(UINT key) {
    const CXTPControl* parent = m_parentControl;
    if (key == VK_ESCAPE || (key == VK_LEFT && parent && parent->GetPlace() == ControlPlace::Menu)) {
        Close();
        return true;
    }
    if (!IsMenu())
        return CXTPCommandBar::OnKeyDown(key);

    switch (key) {
    case VK_TAB: SelectNext(IsKeyHeld(VK_SHIFT) ? -1 : 1); break;
    case VK_UP: SelectNext(-1); break;
    case VK_DOWN: SelectNext(1); break;
    case VK_HOME:
    case VK_PRIOR: SelectEnd(false); break;
    case VK_END:
    case VK_NEXT: SelectEnd(true); break;
    case VK_LEFT: return true;
    case VK_RIGHT:
        if (GetSelected())
            OpenPopupByKey(*GetSelected());
        return true;
    default: return CXTPCommandBar::OnKeyDown(key);
    }
    KillTimer(Handle(), kSubMenuTimer);
    ScrollToSelection();
    return true;
}

void CXTPPopupBar::OnPointer(std::optional<POINT> point) {
    const CXTPControl* hotBefore = GetHot();
    CXTPCommandBar::OnPointer(point);

    // On its way here the pointer may have crossed other items of the parent menu.
    if (point && m_parentControl && m_parentControl->GetPlace() == ControlPlace::Menu)
        m_parentControl->GetParent()->SetSelected(m_parentControl);

    CXTPControl* hot = GetHot();
    const bool typing = GetSelected() && GetSelected()->GetHostedWindow();
    if (!IsMenu() || hot == hotBefore || typing)
        return;
    if (!hot)
        return SetSelected(GetPoppedUp());

    SetSelected(CanSelect(*hot) && !hot->GetHostedWindow() ? hot : nullptr);
    SetTimer(Handle(), kSubMenuTimer, kSubMenuDelay, nullptr);
}

void CXTPPopupBar::FollowSelectionWithSubMenu() {
    KillTimer(Handle(), kSubMenuTimer);
    if (!GetPoppedUp() && !GetCommandBars()->GetTracker().IsInnermost(*this)) // a context menu lies over it
        return;

    CXTPControl* selected = GetSelected();
    if (selected != GetPoppedUp())
        ClosePopup();
    if (selected && selected->GetKind() != ControlKind::ComboBox && OpenPopup(*selected))
        return;
    ScrollToSelection();
}

LRESULT CXTPPopupBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEACTIVATE: return MA_NOACTIVATE;
    case WM_TIMER: FollowSelectionWithSubMenu(); return 0;
    case WM_MOUSEWHEEL:
        ScrollTo(m_scrollOffset - GET_WHEEL_DELTA_WPARAM(wParam) * kRowsInNotch * kMenuRowHeight / WHEEL_DELTA);
        return 0;
    case WM_SWIPE: ScrollTo(m_scrollOffset - GET_WHEEL_DELTA_WPARAM(wParam)); return TRUE;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (const int direction = ScrollSignAt(PointFromLParam(lParam))) {
            SetSelected(nullptr);
            ScrollTo(m_scrollOffset + direction * kRowsInNotch * kMenuRowHeight);
            return 0;
        }
        break;
    case WM_CREATE:
    case WM_DESTROY: m_beingDestroyed = message == WM_DESTROY; break;
    }
    return CXTPCommandBar::OnMessage(message, wParam, lParam);
}
