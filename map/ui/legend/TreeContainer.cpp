#include "map/ui/legend/TreeContainer.h"

#include "core/drawing/WindowPainting.h"
#include "map/ui/MapView.h"
#include "map/ui/legend/PopupTreeCtrl.h"
#include "platform/MulDiv.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Input.h"
#include "platform/windows/ScrollBars.h"
#include "platform/windows/Swipe.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr int kLabelHeight = 18;
constexpr int kScrollLine = 20;
constexpr int kLinesInNotch = 3;

// The most that it takes of the frame by itself
constexpr int kWidthPercent = 50;
constexpr int kHeightPercent = 40;

class TreeContainerLabel final : public WindowObject {
public:
    TreeContainerLabel(const std::wstring& caption, HWND parent) {
        Create({.text = caption, .style = WS_CHILD | WS_VISIBLE, .parent = parent});
    }

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_PAINT)
            return WindowObject::OnMessage(message, wParam, lParam);
        GetVeskPaintManager().DrawLayerSectionCaption(PaintScope(Handle()), GetWindowTextW(Handle()),
                                                      ClientRectOf(Handle()));
        return 0;
    }
};

/// Returns the position.
int SetScrollRange(HWND window, int bar, int content, int page) {
    const SCROLLINFO info{.cbSize = sizeof info,
                          .fMask = SIF_RANGE | SIF_PAGE | SIF_DISABLENOSCROLL,
                          .nMax = std::max(content - 1, 0),
                          .nPage = static_cast<UINT>(std::max(page, 1))};
    return SetScrollInfo(window, bar, &info, TRUE);
}

} // namespace

struct TreeContainer::Section {
    Section(MapInfoLayerDataTree& legend, HWND parent)
        : label(legend.GetRoot()->GetCaption(), parent), tree(legend, parent) {}

    TreeContainerLabel label;
    PopupTreeCtrl tree;
};

TreeContainer::TreeContainer(MapView& map, Kind kind) : m_map(map), m_legend(map.GetLegend()), m_kind(kind) {}

TreeContainer::~TreeContainer() = default;

HWND TreeContainer::Make(MapView& map, HWND parent, Kind kind) {
    const std::shared_ptr<TreeContainer> container(new TreeContainer(map, kind));
    if (!container->Create({.style = WS_CHILD | WS_CLIPCHILDREN | WS_VSCROLL | WS_HSCROLL,
                            .rect = {0, 0, 100, 100},
                            .parent = parent}))
        throw std::runtime_error("Can't create the container of layers");

    MapInfoLayerDataTree& legend = container->m_legend;
    if (!legend.GetChildren(*legend.GetRoot()).empty()) {
        container->m_section = std::make_unique<Section>(legend, container->Handle());
        container->FitToContent();
    }
    container->Layout();

    if (kind == Kind::Original)
        legend.RegisterNotifyHandler(container);
    container->m_self = container;
    return container->Handle();
}

// The legend's changes

void TreeContainer::OnStateChanged(const LegendItemPtr& item, LegendState state) {
    if (m_section)
        m_section->tree.SetState(*item, state);
}

void TreeContainer::OnItemAdded(const LegendItemPtr& item, LegendState, const LegendItemPtr& topAncestor) {
    if (topAncestor != m_legend.GetRoot() || item == topAncestor)
        return;
    if (!m_section)
        m_section = std::make_unique<Section>(m_legend, Handle());
    m_section->tree.EnsureItem(item);
    Layout();
}

void TreeContainer::OnItemRemoved(const LegendItemPtr& item) {
    if (!m_section)
        return;
    m_section->tree.DeleteItem(*item);
    Layout();
}

// Sizes and scrolling

SIZE TreeContainer::GetContentSize() const {
    if (!m_section)
        return {};
    const SIZE tree = m_section->tree.Measure();
    return {tree.cx, kLabelHeight + tree.cy};
}

void TreeContainer::FitToContent() {
    const RECT frame = ClientRectOf(GetAncestor(m_map.Handle(), GA_ROOT));
    const SIZE content = GetContentSize();
    const int width = std::min<int>(content.cx + 1, MulDiv(frame.right, kWidthPercent, 100));
    const int height = std::min<int>(content.cy + 1, MulDiv(frame.bottom, kHeightPercent, 100));
    SetWindowPos(Handle(), nullptr, 0, 0, width + GetSystemMetrics(SM_CXVSCROLL),
                 height + GetSystemMetrics(SM_CYHSCROLL), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void TreeContainer::Layout() {
    const RECT client = ClientRectOf(Handle());
    const SIZE content = GetContentSize();
    const int left = -SetScrollRange(Handle(), SB_HORZ, content.cx, client.right);
    const int top = -SetScrollRange(Handle(), SB_VERT, content.cy, client.bottom);
    if (!m_section)
        return;

    MoveWindowTo(m_section->label.Handle(), {0, top, client.right, top + kLabelHeight});
    MoveWindowTo(m_section->tree.Handle(),
                 {left, top + kLabelHeight, std::max(left + content.cx, client.right), top + content.cy});
}

void TreeContainer::Scroll(int bar, int position) {
    SetScrollPos(Handle(), bar, position, TRUE);
    Layout();
}

void TreeContainer::ScrollToSelection() {
    const HWND tree = m_section->tree.Handle();
    RECT row{};
    if (!TreeView_GetItemRect(tree, TreeView_GetNextItem(tree, nullptr, TVGN_CARET), &row, FALSE))
        return;
    MapWindowRect(tree, Handle(), &row);
    const int hidden = row.top < 0 ? row.top : std::max(row.bottom - ClientRectOf(Handle()).bottom, 0);
    Scroll(SB_VERT, GetScrollPos(Handle(), SB_VERT) + hidden);
}

// Messages

LRESULT TreeContainer::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: FillSolidRect(PaintScope(Handle()), ClientRectOf(Handle()), GetSysColor(COLOR_WINDOW)); return 0;
    case WM_SIZE: Layout(); return 0;
    case WM_HSCROLL: Scroll(SB_HORZ, RequestedScrollPos(Handle(), SB_HORZ, LOWORD(wParam), kScrollLine)); return 0;
    case WM_VSCROLL: Scroll(SB_VERT, RequestedScrollPos(Handle(), SB_VERT, LOWORD(wParam), kScrollLine)); return 0;
    case WM_MOUSEWHEEL:
        Scroll(SB_VERT, GetScrollPos(Handle(), SB_VERT) -
                            MulDiv(GET_WHEEL_DELTA_WPARAM(wParam), kLinesInNotch * kScrollLine, WHEEL_DELTA));
        return 0;
    case WM_SWIPE: Scroll(SB_VERT, GetScrollPos(Handle(), SB_VERT) - GET_WHEEL_DELTA_WPARAM(wParam)); return TRUE;
    case WM_NOTIFY: OnTreeNotification(reinterpret_cast<const NMHDR*>(lParam)->code); return 0;
    case WM_SETFOCUS:
        if (m_section)
            SetFocus(m_section->tree.Handle());
        return 0;
    case WM_NCHITTEST:
        if (IsOnGrip(PointFromLParam(lParam)))
            return HTBOTTOMRIGHT;
        break;
    case kMakeCopy: return reinterpret_cast<LRESULT>(Make(m_map, GetParent(Handle()), Kind::Copy));
    case WM_NCDESTROY: std::exchange(m_self, nullptr); return 0;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

void TreeContainer::OnTreeNotification(UINT code) {
    if (!m_section)
        return;
    if (code == TVN_ITEMEXPANDED || code == TVN_SINGLEEXPAND)
        Layout();
    else if (code == TVN_SELCHANGED)
        ScrollToSelection();
}

bool TreeContainer::IsOnGrip(POINT point) const {
    const RECT client = ClientRectOf(Handle());
    ScreenToClient(Handle(), &point);
    return m_kind == Kind::Original && point.x >= client.right && point.y >= client.bottom;
}
