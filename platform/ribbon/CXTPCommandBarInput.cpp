#include "platform/ribbon/CXTPPopupBar.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/input/Navigation.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/controls/Letters.h"

using namespace Platform::Ribbon;

namespace {

/// The control whose outer caption lies at the point; null when there is none.
CXTPControl* OwnerOfCaptionAt(CXTPCommandBar& bar, POINT point) {
    const MeasuringDC dc;
    for (CXTPControl* control : bar.GetShownControls()) {
        const std::wstring& caption = control->GetCell().outerCaption;
        if (caption.empty() || control->GetPlace() != ControlPlace::Group)
            continue;

        RECT rect = control->GetRect();
        rect.left -= bar.GetPaintManager().MeasureLine(dc, caption, BarFont::Regular, DT_HIDEPREFIX) + kGap;
        if (PtInRect(&rect, point))
            return control;
    }
    return nullptr;
}

} // namespace

// Keyboard

bool CXTPCommandBar::OnKeyDown(UINT key) {
    const bool shift = IsKeyHeld(VK_SHIFT);
    switch (key) {
    case VK_ESCAPE: m_commandBars->GetTracker().Leave(); return true;
    case VK_TAB: SelectNext(shift ? -1 : 1); return true;
    case VK_HOME:
    case VK_END: SelectEnd(key == VK_END); return true;
    case VK_DOWN:
        if (m_selected && OpenPopupByKey(*m_selected))
            return true;
        [[fallthrough]];
    case VK_UP:
    case VK_LEFT:
    case VK_RIGHT: SelectTowards(key); return true;
    case VK_RETURN:
    case VK_SPACE:
        if (m_selected)
            ClickByKey(*m_selected);
        return true;
    }

    const bool asksForMenu = key == VK_APPS || (key == VK_F10 && shift);
    if (asksForMenu && m_selected) {
        const RECT rect = m_selected->GetScreenRect();
        AskForContextMenu(*m_selected, {rect.left, rect.bottom});
    }
    return asksForMenu;
}

bool CXTPCommandBar::OnMnemonic(const MSG& message) {
    const auto names = [&](const std::wstring& caption) {
        const wchar_t mnemonic = Platform::MnemonicOf(caption);
        return mnemonic != 0 && Platform::NamesLetter(message.message, message.wParam, mnemonic);
    };

    for (CXTPControl* control : GetShownControls()) {
        const bool hasOuterCaption = control->GetPlace() == ControlPlace::Group;
        if (CanSelect(*control) &&
            (names(control->GetCaption()) || (hasOuterCaption && names(control->GetCell().outerCaption)))) {
            ClickByKey(*control);
            return true;
        }
    }
    return false;
}

std::vector<CXTPControl*> CXTPCommandBar::TabStops() {
    std::vector<CXTPControl*> stops = GetShownControls();
    std::erase_if(stops,
                  [&](const auto* each) { return each != m_selected && !(CanSelect(*each) && IsTabStop(*each)); });
    return stops;
}

void CXTPCommandBar::SelectEnd(bool last) {
    if (const std::vector<CXTPControl*> stops = TabStops(); !stops.empty())
        SetSelected(last ? stops.back() : stops.front());
}

void CXTPCommandBar::SelectNext(int step) {
    const std::vector<CXTPControl*> stops = TabStops();
    const auto found = std::ranges::find(stops, m_selected);
    if (found == stops.end())
        SelectEnd(step < 0);
    else
        SetSelected(stops[(found - stops.begin() + step + std::ssize(stops)) % std::ssize(stops)]);
}

void CXTPCommandBar::SelectTowards(UINT arrowKey) {
    if (!m_selected)
        return SelectEnd(false);

    std::vector<CXTPControl*> candidates = arrowKey == VK_UP || arrowKey == VK_DOWN ? TabStops() : GetShownControls();
    std::erase_if(candidates, [](const CXTPControl* candidate) { return !CanSelect(*candidate); });
    if (CXTPControl* neighbour = FindNeighbour(*m_selected, candidates, arrowKey))
        SetSelected(neighbour);
}

bool CXTPCommandBar::OpenPopupByKey(CXTPControl& control) {
    if (!control.GetCommandBar())
        return false;

    SetSelected(&control);
    m_commandBars->GetTracker().SetUsingKeyboard(true);
    if (!OpenPopup(control))
        return false;
    static_cast<CXTPCommandBar*>(control.GetCommandBar())->SelectEnd(false);
    return true;
}

void CXTPCommandBar::ClickByKey(CXTPControl& control) {
    if (control.GetKind() == ControlKind::Popup)
        OpenPopupByKey(control);
    else if (control.IsEnabled())
        control.shared_from_this()->OnClick(std::nullopt);
}

// Mouse

void CXTPCommandBar::OnPointer(std::optional<POINT> point) {
    CXTPControl* control = point ? HitTest(*point) : nullptr;
    SetHot(m_pressed && control != m_pressed ? nullptr : control);

    if (point && !m_pressed && m_commandBars)
        m_commandBars->GetToolTipContext().FilterToolTipMessage(Handle(), WM_MOUSEMOVE, 0,
                                                                MAKELPARAM(point->x, point->y),
                                                                std::bind_front(&CXTPCommandBar::ToolTipAt, this));
}

std::optional<ToolTip> CXTPCommandBar::ToolTipAt(POINT point) {
    const CXTPControl* control = HitTest(point);
    const bool inUse = m_poppedUp || (control && control->GetHostedWindow() && control->IsFocused());
    return control && !inUse ? control->GetToolTip() : std::nullopt;
}

void CXTPCommandBar::SetHot(CXTPControl* control) {
    if (control == m_hot)
        return;
    if (const CXTPControl* before = std::exchange(m_hot, control))
        before->Redraw();
    if (control)
        control->Redraw();
}

void CXTPCommandBar::SetPressed(CXTPControl* control) {
    if (const CXTPControl* before = std::exchange(m_pressed, control))
        before->Redraw();

    if (control) {
        control->Redraw();
        SetCapture(Handle());
    } else if (GetCapture() == Handle()) {
        ReleaseCapture();
    }
}

void CXTPCommandBar::OnButtonDown(POINT point) {
    CXTPControl* control = HitTest(point);
    if (control && (!control->IsEnabled() || control->GetKind() == ControlKind::Label))
        control = nullptr;

    const bool inMenu = control && control->GetPlace() == ControlPlace::Menu;
    const bool opensPopup = control && control->OpensPopupAt(point);
    if (opensPopup && control == m_poppedUp) {
        if (!inMenu)
            ClosePopup();
        return;
    }

    if (control != m_poppedUp || !inMenu)
        ClosePopup();
    const bool takesKeys =
        control && (control->GetKind() == ControlKind::Field || control->GetKind() == ControlKind::ComboBox);
    SetSelected(inMenu || takesKeys ? control : nullptr);
    SetHot(control);
    if (opensPopup)
        OpenPopup(*control);
    else if (control && !takesKeys)
        SetPressed(control);
}

/// In a menu the press may have been on another item.
void CXTPCommandBar::OnButtonUp(POINT point) {
    const CXTPControl* pressed = m_pressed;
    SetPressed(nullptr);

    CXTPControl* control = HitTest(point);
    if (!control || !control->IsEnabled() || control->OpensPopupAt(point))
        return;
    if (control == pressed || (!pressed && control->GetPlace() == ControlPlace::Menu && control->IsSelected()))
        m_commandBars->GetTracker().Click(*control, point);
}

void CXTPCommandBar::OnRightButtonUp(POINT point) {
    // A field's own window has a menu of its own, so the field is reached by its caption.
    CXTPControl* control = HitTest(point);
    if (!control)
        control = OwnerOfCaptionAt(*this, point);
    if (!control || m_pressed)
        return;

    ClosePopup();
    ClientToScreen(Handle(), &point);
    AskForContextMenu(*control, point);
}

void CXTPCommandBar::AskForContextMenu(CXTPControl& control, POINT screenPoint) {
    if (control.IsPartOfBar())
        return;
    const CXTPControlPtr alive = control.shared_from_this();
    Guarded(m_commandBars, [&] { OnControlContextMenu(control, screenPoint); });
}

void CXTPCommandBar::OnControlContextMenu(CXTPControl& control, POINT screenPoint) {
    if (const CXTPControl* parent = GetParentControl())
        parent->GetParent()->OnControlContextMenu(control, screenPoint);
}
