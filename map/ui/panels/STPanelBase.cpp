#include "map/ui/panels/STPanelBase.h"

#include "map/view/ViewGeometry.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/Input.h"
#include "platform/windows/Windows.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

/// Those whose lParam is a point of the client area.
bool IsButtonOrMove(UINT message) {
    return message >= WM_MOUSEMOVE && message <= WM_MBUTTONDBLCLK;
}

} // namespace

void STPanelBase::AddControl(std::shared_ptr<IEmbeddedControl> control) {
    m_controls.push_back(std::move(control));
    Relayout();
}

void STPanelBase::SetPosition(POINT corner) {
    if (corner == POINT{m_rect.left, m_rect.top})
        return;
    Invalidate();
    OffsetRect(&m_rect, corner.x - m_rect.left, corner.y - m_rect.top);
    Relayout();
}

void STPanelBase::SetVisible(bool visible) {
    if (visible == m_visible)
        return;
    if (m_captured)
        SetCapture(*m_captured, false);
    m_visible = visible;
    m_view.InvalidateArea(&m_rect, false);
}

void STPanelBase::Stack(Direction direction) {
    const RECT margins = GetVeskPaintManager().GetOnMapPanelMargins();
    const int gap = GetVeskPaintManager().GetOnMapPanelSpacing();
    Invalidate();

    POINT next{m_rect.left + margins.left, m_rect.top + margins.top};
    POINT end = next;
    for (const auto& control : m_controls) {
        const SIZE size = control->GetSize();
        control->SetPosition(next.x, next.y);
        end = {std::max(end.x, next.x + size.cx), std::max(end.y, next.y + size.cy)};
        if (direction == Direction::Across)
            next.x = end.x + gap;
        else
            next.y = end.y + gap;
    }

    m_rect.right = end.x + margins.right;
    m_rect.bottom = end.y + margins.bottom;
    Invalidate();
}

std::unique_ptr<EmbeddedToolTipInfo> STPanelBase::GetToolTip(POINT point) {
    if (!m_visible)
        return nullptr;
    for (const auto& control : m_controls)
        if (auto tip = control->GetToolTip(point))
            return tip;
    return nullptr;
}

void STPanelBase::DrawOnDC(HDC dc) {
    if (!m_visible || m_controls.empty())
        return;
    GetVeskPaintManager().DrawOnMapFrame(dc, m_rect);
    for (const auto& control : m_controls)
        control->Draw(dc);
}

bool STPanelBase::ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (!m_visible)
        return false;
    if (m_captured)
        return OfferToCapturedControl(message, wParam, lParam);

    // A tool that holds the mouse must get its release, wherever that happens.
    if (IsButtonOrMove(message) && GetCapture() == m_view.GetWindow())
        return false;

    const auto takes = [&](const auto& control) { return control->ProcessMessage(message, wParam, lParam); };
    return std::ranges::any_of(m_controls, takes) || KeepFromMap(message, lParam);
}

bool STPanelBase::OfferToCapturedControl(UINT message, WPARAM wParam, LPARAM lParam) {
    IEmbeddedControl* control = message == WM_CAPTURECHANGED ? std::exchange(m_captured, nullptr) : m_captured;
    if (control->ProcessMessage(message, wParam, lParam))
        return true;
    return IsButtonOrMove(message) || message == WM_MOUSEWHEEL || message == WM_KEYDOWN || message == WM_CAPTURECHANGED;
}

bool STPanelBase::KeepFromMap(UINT message, LPARAM lParam) const {
    if (message == WM_SETCURSOR && Covers(jqMap::PointerIn(m_view))) {
        SetCursor(LoadCursorW(nullptr, IDC_ARROW));
        return true;
    }

    POINT point = PointFromLParam(lParam);
    if (message == WM_MOUSEWHEEL)
        return ScreenToClient(m_view.GetWindow(), &point) && Covers(point);
    return IsButtonOrMove(message) && Covers(point);
}

void STPanelBase::Invalidate() {
    if (m_visible)
        m_view.InvalidateArea(&m_rect, false);
}

void STPanelBase::SetCapture(IEmbeddedControl& control, bool capture) {
    if (!m_visible)
        return;
    if (!capture) {
        m_captured = nullptr;
        m_view.ReleaseCaptureElement();
    } else if (std::ranges::any_of(m_controls, [&](const auto& own) { return own.get() == &control; })) {
        m_view.SetCaptureElement(this);
        m_captured = &control;
    }
}
