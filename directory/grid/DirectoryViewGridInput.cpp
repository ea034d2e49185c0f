#include "core/drawing/WindowPainting.h"
#include "directory/grid/CellMenu.h"
#include "directory/grid/DirectoryViewGrid.h"
#include "platform/Rect.h"
#include "platform/windows/Cursors.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/Messages.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"

#include <algorithm>

// How a DirectoryViewGrid is scrolled, pointed at and worked with the keyboard.

namespace {

constexpr int kLineStep = 32;
constexpr int kWheelStep = 3 * kLineStep;

constexpr UINT_PTR kGlideTimer = 1;
constexpr UINT kGlideInterval = 15;
/// Each frame of a glide covers this part of what is left.
constexpr int kGlideDivisor = 3;
constexpr int kLeastGlideStep = 4;

/// Where in the focused cell the menu key opens the menu.
constexpr POINT kKeyMenuOffset{16, 24};

} // namespace

bool DirectoryViewGrid::OnInput(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_MOUSEMOVE: OnMouseMove(wParam, PointFromLParam(lParam)); return true;
    case WM_MOUSELEAVE: OnMouseLeave(); return true;
    case WM_LBUTTONDOWN: OnLButtonDown(wParam, PointFromLParam(lParam)); return true;
    case WM_LBUTTONDBLCLK: OnLButtonDblClk(wParam, PointFromLParam(lParam)); return true;
    case WM_LBUTTONUP: OnLButtonUp(wParam, PointFromLParam(lParam)); return true;
    case WM_CAPTURECHANGED: OnLButtonUp(0, {-1, -1}); return true;
    case WM_SETCURSOR: return m_hotCell && LOWORD(lParam) == HTCLIENT;
    case WM_CONTEXTMENU: OnContextMenu(lParam); return true;
    case WM_MOUSEWHEEL: Glide(-GET_WHEEL_DELTA_WPARAM(wParam) * kWheelStep / WHEEL_DELTA); return true;
    case WM_SWIPE: ScrollBy(-GET_WHEEL_DELTA_WPARAM(wParam)); return true;
    case WM_VSCROLL: OnScrollRequest(LOWORD(wParam)); return true;
    case WM_TIMER: OnGlideTimer(); return true;
    case WM_KEYDOWN: return OnKeyDown(static_cast<UINT>(wParam));
    default: return false;
    }
}

// Scrolling

void DirectoryViewGrid::ScrollBy(int distance) {
    UpdateLayout();
    m_viewport.ScrollBy(distance);
    DelayLayout();
}

void DirectoryViewGrid::ScrollToShare(double share) {
    StopGliding();
    m_viewport.ScrollToShare(share);
    DelayLayout();
}

void DirectoryViewGrid::RevealRow(int row) {
    if (row < 0)
        return;
    StopGliding();
    UpdateLayout();
    m_viewport.Reveal(row);
    DelayLayout();
}

void DirectoryViewGrid::Glide(int distance) {
    if (!m_animated) {
        ScrollBy(distance);
        return;
    }

    const bool turnsBack = (distance < 0) != (m_glideLeft < 0);
    m_glideLeft = turnsBack ? distance : m_glideLeft + distance;
    SetTimer(Handle(), kGlideTimer, kGlideInterval, nullptr);
    OnGlideTimer();
}

void DirectoryViewGrid::OnGlideTimer() {
    const int longest = std::max(std::abs(m_glideLeft) / kGlideDivisor, kLeastGlideStep);
    const int step = std::clamp(m_glideLeft, -longest, longest);
    m_glideLeft -= step;
    if (m_glideLeft == 0)
        StopGliding();
    ScrollBy(step);
}

void DirectoryViewGrid::StopGliding() {
    m_glideLeft = 0;
    KillTimer(Handle(), kGlideTimer);
}

int DirectoryViewGrid::GetPageStep() const {
    return std::max<int>(ClientRectOf(Handle()).bottom - kLineStep, kLineStep);
}

void DirectoryViewGrid::OnScrollRequest(int request) {
    // While the thumb is held the bar keeps its range, though rows get their true heights meanwhile.
    m_draggingThumb = request == SB_THUMBTRACK;
    SCROLLINFO bar{.cbSize = sizeof bar, .fMask = SIF_ALL};
    GetScrollInfo(Handle(), SB_VERT, &bar);

    switch (request) {
    case SB_LINEUP: Glide(-kLineStep); break;
    case SB_LINEDOWN: Glide(kLineStep); break;
    case SB_PAGEUP: ScrollBy(-GetPageStep()); break;
    case SB_PAGEDOWN: ScrollBy(GetPageStep()); break;
    case SB_TOP: ScrollToShare(0); break;
    case SB_BOTTOM: ScrollToShare(1); break;
    case SB_THUMBTRACK: ScrollToShare(bar.nTrackPos / std::max(bar.nMax + 1.0 - bar.nPage, 1.0)); break;
    default: DelayLayout(); break;
    }
}

// The mouse

DirectoryViewGrid::Hit DirectoryViewGrid::HitTest(POINT point) {
    UpdateLayout();
    for (const Place& place : m_places)
        if (const RECT rect{0, place.top, RectOf(place).right, place.bottom}; PtInRect(&rect, point))
            return {place.row, m_rows.GetCell(place.row), {point.x, point.y - place.top}};
    return {};
}

/// Wherever the point lies. A cell that is out of sight gets one outside itself.
DirectoryViewGrid::Hit DirectoryViewGrid::HitOn(const ComPtr<DirectoryViewCell>& cell, POINT point) {
    UpdateLayout();
    const int row = m_rows.FindRow(cell.Get());
    const Place* place = FindPlace(row);
    return {row, cell, place ? POINT{point.x, point.y - place->top} : POINT{-1, -1}};
}

void DirectoryViewGrid::OnMouseMove(WPARAM keys, POINT point) {
    if (!std::exchange(m_pointer, point)) {
        const TRACKMOUSEEVENT request{sizeof request, TME_LEAVE, Handle()};
        TrackMouseEvent(&request);
    }

    const Hit hit = m_pressedCell ? HitOn(m_pressedCell, point) : HitTest(point);
    SetHotCell(hit.cell);
    if (!hit.cell) {
        SetCursor(LoadCursorW(nullptr, IDC_ARROW));
        return;
    }
    hit.cell->OnMouse(WM_MOUSEMOVE, keys, hit.point);
    hit.cell->ShowCursor(hit.point);
}

void DirectoryViewGrid::OnMouseLeave() {
    m_pointer.reset();
    SetHotCell(nullptr);
}

void DirectoryViewGrid::SetHotCell(ComPtr<DirectoryViewCell> cell) {
    const auto previous = std::exchange(m_hotCell, cell);
    if (previous == cell)
        return;

    if (previous) {
        previous->OnMouseLeave();
        RepaintCell(*previous.Get());
    }
    if (cell)
        RepaintCell(*cell.Get());
}

void DirectoryViewGrid::OnLButtonDown(WPARAM keys, POINT point) {
    StopGliding();
    SetFocus(Handle());
    const Hit hit = HitTest(point);
    m_lastPressedLink = hit.cell ? hit.cell->GetLink(hit.point) : std::wstring();
    if (!hit.cell)
        return;

    m_lastPressedCouldExpand = hit.cell->CanExpand();
    FocusRow(hit.row);
    SetCapture(Handle());
    m_pressedCell = hit.cell;
    hit.cell->OnMouse(WM_LBUTTONDOWN, keys, hit.point);
}

/// On the same link, such as an arrow that turns pages, it is one more click. Anything else has come under the pointer
/// by the first click, and the user has not seen it yet. Nor does it close the card that the first has opened.
void DirectoryViewGrid::OnLButtonDblClk(WPARAM keys, POINT point) {
    const Hit hit = HitTest(point);
    if (!hit.cell || hit.cell->CanExpand() != m_lastPressedCouldExpand)
        return;
    if (!m_lastPressedLink.empty() && hit.cell->GetLink(hit.point) == m_lastPressedLink)
        OnLButtonDown(keys, point);
}

void DirectoryViewGrid::OnLButtonUp(WPARAM keys, POINT point) {
    const auto cell = std::exchange(m_pressedCell, nullptr);
    if (!cell)
        return;

    if (GetCapture() == Handle())
        ReleaseCapture();
    cell->OnMouse(WM_LBUTTONUP, keys, HitOn(cell, point).point);
}

void DirectoryViewGrid::OnContextMenu(LPARAM screenPoint) {
    POINT point = PointFromLParam(screenPoint);
    const bool byKey = point == POINT{-1, -1};
    if (byKey) {
        RevealRow(m_focusedRow);
        UpdateLayout();
        const Place* place = FindPlace(m_focusedRow);
        if (!place)
            return;
        point = {kKeyMenuOffset.x, std::min(std::max(place->top, 0) + kKeyMenuOffset.y, place->bottom - 1)};
    } else {
        ScreenToClient(Handle(), &point);
    }

    const Hit hit = HitTest(point);
    if (!hit.cell)
        return;

    StopGliding();
    SetFocus(Handle());
    FocusRow(hit.row);
    ClientToScreen(Handle(), &point);
    const auto controller = hit.cell->GetController();
    ShowCellMenu(m_context, controller, byKey ? std::wstring() : hit.cell->GetElementId(hit.point), point);
}

std::shared_ptr<EmbeddedToolTipInfo> DirectoryViewGrid::GetToolTip(POINT point) {
    const Hit hit = HitTest(point);
    std::shared_ptr<EmbeddedToolTipInfo> tip = hit.cell ? hit.cell->GetToolTip(hit.point) : nullptr;
    if (tip)
        OffsetRect(&tip->rect, 0, point.y - hit.point.y);
    return tip;
}

// The keyboard

void DirectoryViewGrid::OnSetFocus() {
    if (m_focusedRow < 0)
        FocusRow(FindFirstRowInSight());
    InvalidateRect(Handle(), nullptr, FALSE);
}

bool DirectoryViewGrid::OnKeyDown(UINT key) {
    const auto focused = m_rows.GetCell(m_focusedRow);
    if (focused && IsKeyHeld(VK_CONTROL) && (key == 'C' || key == VK_INSERT)) {
        CopyCell(m_context, focused->GetController());
        return true;
    }

    switch (key) {
    case VK_UP: StepFocus(-1); return true;
    case VK_DOWN: StepFocus(1); return true;
    case VK_PRIOR: TurnPage(-1); return true;
    case VK_NEXT: TurnPage(1); return true;
    case VK_HOME: FocusEnd(false); return true;
    case VK_END: FocusEnd(true); return true;
    case VK_RETURN:
        if (focused)
            focused->Activate();
        return true;
    default: return false;
    }
}

void DirectoryViewGrid::FocusRow(int row) {
    if (row >= 0 && std::exchange(m_focusedRow, row) != row)
        InvalidateRect(Handle(), nullptr, FALSE);
}

/// The first that begins in sight, if any does; -1 in an empty grid.
int DirectoryViewGrid::FindFirstRowInSight() {
    UpdateLayout();
    if (m_places.empty())
        return -1;
    return m_places[m_places.front().top < 0 && m_places.size() > 1 ? 1 : 0].row;
}

void DirectoryViewGrid::StepFocus(int step) {
    UpdateLayout();
    const Place* place = FindPlace(m_focusedRow);
    if (!place) {
        FocusRow(FindFirstRowInSight());
        return;
    }

    // A card is read to its end before the focus leaves it.
    const int outOfSight = step > 0 ? place->bottom - ClientRectOf(Handle()).bottom : -place->top;
    if (outOfSight > 0) {
        ScrollBy(step * std::min(outOfSight, kWheelStep));
        return;
    }

    const int next = m_rows.FindShownRow(m_focusedRow + step, step);
    FocusRow(next);
    RevealRow(next);
}

void DirectoryViewGrid::TurnPage(int step) {
    StopGliding();
    UpdateLayout();
    const std::vector<Place> before = m_places;
    ScrollBy(step * GetPageStep());
    UpdateLayout();

    if (m_places == before)
        FocusEnd(step > 0);
    else
        FocusRow(FindFirstRowInSight());
}

void DirectoryViewGrid::FocusEnd(bool last) {
    ScrollToShare(last ? 1 : 0);
    FocusRow(last ? m_rows.FindShownRow(m_rows.GetRowCount() - 1, -1) : m_rows.FindShownRow(0, 1));
}
