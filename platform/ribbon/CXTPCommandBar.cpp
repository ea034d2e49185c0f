#include "platform/ribbon/CXTPCommandBar.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/input/BarTracker.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/windows/WindowParts.h"

using namespace Platform::Ribbon;

namespace {

WindowPart PartOf(const CXTPControl& control, const RECT& client) {
    WindowPart part;
    IntersectRect(&part.rect, &control.GetRect(), &client);
    part.tag = control.GetTag();
    if (control.GetID() != 0)
        part.id = control.GetID();
    part.enabled = control.IsEnabled();
    part.checked = control.IsChecked();
    part.focused = control.IsFocused();
    return part;
}

} // namespace

CXTPCommandBar::CXTPCommandBar(ControlPlace place) : m_controls(place, this) {}

CXTPCommandBar::~CXTPCommandBar() {
    Shut();
}

void CXTPCommandBar::Shut() {
    Destroy();
    m_controls.RemoveAll();
    SetCommandBars(nullptr);
}

void CXTPCommandBar::SetCommandBars(CXTPCommandBars* commandBars) {
    if (commandBars == m_commandBars)
        return;

    if (m_commandBars) {
        SetTrackingMode(false);
        m_commandBars->GetToolTipContext().CancelTip(Handle());
        std::erase(m_commandBars->m_bars, this);
    }
    m_commandBars = commandBars;
    if (commandBars)
        commandBars->m_bars.push_back(this);
    DelayLayout();
}

HWND CXTPCommandBar::GetSite() const {
    return m_commandBars ? m_commandBars->GetSite() : nullptr;
}

const CXTPPaintManager& CXTPCommandBar::GetPaintManager() const {
    if (m_commandBars)
        return m_commandBars->GetPaintManager();
    static const auto* const standard = new CXTPPaintManager; // its fonts must not go at exit, after the object table
    return *standard;
}

CXTPCommandBar& CXTPCommandBar::GetRootBar() {
    const CXTPControl* control = GetParentControl();
    return control ? control->GetParent()->GetRootBar() : *this;
}

// Layout and painting

void CXTPCommandBar::Redraw() const {
    if (Handle())
        InvalidateRect(Handle(), nullptr, FALSE);
}

void CXTPCommandBar::DelayLayout() {
    m_needsLayout = true;
    Redraw();
}

void CXTPCommandBar::UpdateLayout() {
    if (!Handle() || !std::exchange(m_needsLayout, false))
        return;

    RECT client;
    GetClientRect(Handle(), &client);
    std::vector<CXTPControl*> shown = Arrange(MeasuringDC(), {client.right, client.bottom});
    std::swap(shown, m_shown);
    for (CXTPControl* before : shown)
        if (std::ranges::find(m_shown, before) == m_shown.end())
            ForgetControl(*before);
}

const std::vector<CXTPControl*>& CXTPCommandBar::GetShownControls() {
    UpdateLayout();
    return m_shown;
}

CXTPControl* CXTPCommandBar::HitTest(POINT point) {
    for (CXTPControl* control : GetShownControls())
        if (PtInRect(&control->GetRect(), point))
            return control;
    return nullptr;
}

void CXTPCommandBar::ForgetControl(CXTPControl& control) {
    std::erase(m_shown, &control);
    if (m_poppedUp == &control)
        ClosePopup();
    if (m_selected == &control)
        SetSelected(nullptr);
    if (m_pressed == &control)
        SetPressed(nullptr);
    if (m_hot == &control)
        SetHot(nullptr);
    control.SetRect({});
}

void CXTPCommandBar::Paint() {
    UpdateLayout();

    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(Handle(), &paint);
    RECT client;
    GetClientRect(Handle(), &client);
    DrawBackground(dc, client);
    for (const CXTPControl* control : std::vector(m_shown)) {
        if (RECT common; !IntersectRect(&common, &control->GetRect(), &paint.rcPaint))
            continue;
        const int state = SaveDC(dc);
        Guarded(m_commandBars, [&] { control->Draw(dc); });
        RestoreDC(dc, state);
    }
    DrawForeground(dc, client);
    EndPaint(Handle(), &paint);
}

void CXTPCommandBar::OnIdleUpdate() {
    m_controls.OnIdleUpdate();
}

// Tracking

bool CXTPCommandBar::SetTrackingMode(bool tracking) {
    if (tracking == m_tracking || !m_commandBars || (tracking && !Handle()))
        return false;

    Platform::BarTracker& tracker = m_commandBars->GetTracker();
    if (tracking) {
        if (!IsPopup())
            tracker.CloseAll();
        m_tracking = true;
        tracker.Add(*this);
        return true;
    }

    m_tracking = false;
    tracker.CloseAbove(*this);
    ClosePopup();
    SetSelected(nullptr);
    tracker.Remove(*this);
    return true;
}

void CXTPCommandBar::EndTrackingIfUnused() {
    if (!IsPopup() && !m_selected && !m_poppedUp)
        SetTrackingMode(false);
}

void CXTPCommandBar::SetSelected(CXTPControl* control) {
    if (control == m_selected)
        return;
    if (control && !IsPopup())
        SetTrackingMode(true);
    if (control && !m_tracking)
        return;

    if (CXTPControl* before = std::exchange(m_selected, control)) {
        before->Redraw();
        before->OnSetSelected(false);
    }
    if (control && m_selected == control) {
        control->Redraw();
        if (!control->OnSetSelected(true))
            m_selected = nullptr;
    }
    EndTrackingIfUnused();
}

bool CXTPCommandBar::OpenPopup(CXTPControl& control) {
    if (m_poppedUp == &control)
        return true;
    if (std::ranges::count(GetShownControls(), &control) == 0 || !control.IsEnabled() || !control.GetCommandBar())
        return false;

    ClosePopup();
    if (m_selected) // the keyboard goes on from here when the drop-down has closed
        SetSelected(&control);
    SetTrackingMode(true);
    if (!m_tracking)
        return false;

    m_poppedUp = &control;
    control.Redraw();
    bool opened = false;
    Guarded(m_commandBars, [&] { opened = control.OnSetPopup(true); });
    if (!opened) {
        m_poppedUp = nullptr;
        EndTrackingIfUnused();
    }
    return opened;
}

bool CXTPCommandBar::ClosePopup() {
    CXTPControl* control = std::exchange(m_poppedUp, nullptr);
    if (!control)
        return false;

    control->Redraw();
    Guarded(m_commandBars, [&] { control->OnSetPopup(false); });
    if (CXTPPopupBar* popup = control->GetCommandBar(); popup && popup->GetParentControl() == control)
        popup->Close(); // an override has thrown before it came to that
    EndTrackingIfUnused();
    return true;
}

// Messages

LRESULT CXTPCommandBar::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
    case WM_SIZE: DelayLayout(); return 0;
    case WM_PAINT: Paint(); return 0;
    case WM_ERASEBKGND: return TRUE;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: OnButtonDown(PointFromLParam(lParam)); return 0;
    case WM_LBUTTONUP: OnButtonUp(PointFromLParam(lParam)); return 0;
    case WM_RBUTTONUP: OnRightButtonUp(PointFromLParam(lParam)); return 0;
    case WM_CAPTURECHANGED: SetPressed(nullptr); return 0;
    case WM_COMMAND: OnHostedCommand(reinterpret_cast<HWND>(lParam), HIWORD(wParam)); return 0;
    case WM_GETPARTS: AppendParts(lParam); return 0;
    case WM_DESTROY: OnWindowClosing(); return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void CXTPCommandBar::OnHostedCommand(HWND window, UINT code) {
    const auto found = std::ranges::find(m_shown, window, &CXTPControl::GetHostedWindow);
    if (!window || found == m_shown.end())
        return;
    const CXTPControlPtr control = (*found)->shared_from_this();
    Guarded(m_commandBars, [&] { control->OnHostedCommand(code); });
}

void CXTPCommandBar::AppendParts(LPARAM parts) const {
    RECT client;
    GetClientRect(Handle(), &client);
    for (const CXTPControl* control : m_shown)
        PartsOf(parts).push_back(PartOf(*control, client));
}

/// Hosted windows leave here, or they would go with the bar's.
void CXTPCommandBar::OnWindowClosing() {
    SetTrackingMode(false);
    if (m_commandBars)
        m_commandBars->GetToolTipContext().CancelTip(Handle());
    while (!m_shown.empty())
        ForgetControl(*m_shown.back());
}
