#include "platform/ribbon/CXTPToolTipContext.h"

#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/ribbon/input/Guarded.h"
#include "platform/ribbon/layout/Geometry.h"
#include "platform/ribbon/layout/Metrics.h"
#include "platform/windows/Input.h"
#include "platform/windows/RoundedCorners.h"
#include "platform/windows/controls/Popups.h"

using namespace Platform::Ribbon;

namespace {

constexpr UINT_PTR kTimer = 1;
constexpr UINT kRestTime = 500;
/// As long as all others.
constexpr UINT kShowTime = 10'000;
constexpr int kPointerHeight = 20;

/// Under a tool of a button's size; in a larger one, under the pointer.
RECT AnchorFor(const RECT& tool, POINT pointer) {
    if (!PtInRect(&tool, pointer) || Height(tool) > kGroupHeight)
        return {pointer.x, pointer.y - kSmallGap, pointer.x, pointer.y + kPointerHeight};
    return {std::max(tool.left, pointer.x - kLargeIcon), tool.top - kSmallGap, tool.right, tool.bottom + kSmallGap};
}

} // namespace

CXTPToolTipContext::CXTPToolTipContext(const CXTPPaintManager& paintManager)
    : m_paintManager(paintManager),
      m_timerWindow(std::bind_front(&CXTPToolTipContext::OnTipMessage, this), {.parent = HWND_MESSAGE}),
      m_hook([this](const MSG& message) {
          WatchInput(message);
          return false;
      }) {}

CXTPToolTipContext::~CXTPToolTipContext() = default;

void CXTPToolTipContext::FilterToolTipMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                              const Source& source) {
    if (message == WM_DESTROY || (message == WM_SHOWWINDOW && !wParam))
        CancelTip(window);
    if (message != WM_MOUSEMOVE || (wParam & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON)))
        return;

    const POINT pointer = PointFromLParam(lParam);
    const bool stays = pointer == m_pointer || (m_tip && PtInRect(&m_tip->tool, pointer));
    if (window == m_window && stays)
        return;

    HideTip();
    m_window = window;
    m_pointer = pointer;
    m_source = source;
    SetTimer(m_timerWindow.Handle(), kTimer, kRestTime, nullptr);

    POINT screenPointer = pointer;
    ClientToScreen(window, &screenPointer);
    m_pointerWindow = WindowFromPoint(screenPointer);
    const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, m_pointerWindow};
    TrackMouseEvent(&request);
}

void CXTPToolTipContext::ShowTip(HWND window, const ToolTip& tip, const RECT& bounds) {
    if (window != m_window)
        HideTip();
    KillTimer(m_timerWindow.Handle(), kTimer);
    m_window = m_pointerWindow = window;
    Show(tip, Inflated(tip.tool, 0, kSmallGap), bounds);
}

void CXTPToolTipContext::HideTip() {
    KillTimer(m_timerWindow.Handle(), kTimer);
    m_window = m_pointerWindow = nullptr;
    m_source = nullptr;
    m_tip.reset();
    m_tipWindow.reset();
}

void CXTPToolTipContext::CancelTip(HWND window) {
    if (window && window == m_window)
        HideTip();
}

void CXTPToolTipContext::WatchInput(const MSG& message) {
    if (!m_window)
        return;

    switch (message.message) {
    case WM_KEYUP:
    case WM_SYSKEYUP:
    case WM_CHAR: break;
    case WM_MOUSELEAVE:
        if (message.hwnd == m_pointerWindow)
            HideTip();
        break;
    case WM_MOUSEMOVE:
        m_pointerWindow = message.hwnd;
        if (message.hwnd != m_window && !IsChild(m_window, message.hwnd))
            HideTip();
        break;
    default: HideTip();
    }
}

void CXTPToolTipContext::OnTimer() {
    KillTimer(m_timerWindow.Handle(), kTimer);
    if (m_tip)
        return m_tipWindow.reset(); // it doesn't come again before the pointer has left the tool

    const HWND window = m_window;
    const Source source = std::exchange(m_source, nullptr);
    if (!source || !IsWindowVisible(window) || !IsWindowEnabled(GetAncestor(window, GA_ROOT)))
        return;

    std::optional<ToolTip> tip;
    Guarded(nullptr, [&] { tip = source(m_pointer); });
    if (!tip || m_window != window)
        return;
    Show(*tip, AnchorFor(tip->tool, m_pointer), {});
    SetTimer(m_timerWindow.Handle(), kTimer, kShowTime, nullptr);
}

void CXTPToolTipContext::Show(const ToolTip& tip, RECT anchor, const RECT& bounds) {
    if (tip.title.empty() && tip.text.empty())
        return HideTip();

    const SIZE size = m_paintManager.MeasureToolTip(tip);
    if (!IsRectEmpty(&bounds))
        anchor.left = std::max(bounds.left, std::min(anchor.left, bounds.right - size.cx));
    const RECT rect = PlacePopup(size, ToScreen(m_window, anchor), false);

    m_tip = tip;
    if (m_tipWindow && m_tipWindow->Handle()) {
        MoveWindow(m_tipWindow->Handle(), rect.left, rect.top, Width(rect), Height(rect), TRUE);
        InvalidateRect(m_tipWindow->Handle(), nullptr, FALSE);
        return;
    }
    m_tipWindow = std::make_unique<CallbackWindow>(std::bind_front(&CXTPToolTipContext::OnTipMessage, this),
                                                   WindowOptions{.style = WS_POPUP | WS_VISIBLE,
                                                                 .exStyle = Platform::kPopupExStyle | WS_EX_TRANSPARENT,
                                                                 .rect = rect,
                                                                 .parent = GetAncestor(m_window, GA_ROOT)});
}

LRESULT CXTPToolTipContext::OnTipMessage(HWND tipWindow, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_TIMER) {
        OnTimer();
        return 0;
    }
    // On Wayland nobody tells that the pointer has left for another program.
    if (message == WM_ACTIVATEAPP && !wParam && tipWindow == m_timerWindow.Handle())
        HideTip();
    if (message != WM_PAINT || !m_tip)
        return DefWindowProcW(tipWindow, message, wParam, lParam);

    PAINTSTRUCT paint;
    RECT client;
    GetClientRect(tipWindow, &client);
    m_paintManager.DrawToolTip(BeginPaint(tipWindow, &paint), client, *m_tip);
    EndPaint(tipWindow, &paint);
    return 0;
}
