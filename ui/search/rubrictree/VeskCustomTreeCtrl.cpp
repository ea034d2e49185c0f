#include "ui/search/rubrictree/VeskCustomTreeCtrl.h"

#include "core/Exceptions.h"
#include "core/drawing/WindowPainting.h"
#include "core/text/RussianCase.h"
#include "platform/windows/Desktop.h"
#include "platform/windows/Messages.h"
#include "ui/search/rubrictree/TreePainting.h"

namespace {

POINT PointOf(LPARAM packed) {
    return {GET_X_LPARAM(packed), GET_Y_LPARAM(packed)};
}

} // namespace

void VeskCustomTreeCtrl::CreateIn(HWND parent, const RECT& rect, DWORD exStyle) {
    constexpr DWORD kWindowStyle =
        WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | WS_VSCROLL | WS_HSCROLL | WS_TABSTOP;
    constexpr DWORD kTreeStyle = TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_SHOWSELALWAYS;
    if (!Create({.style = kWindowStyle | kTreeStyle,
                 .exStyle = exStyle,
                 .rect = rect,
                 .parent = parent,
                 .id = kControlId,
                 .baseClass = WC_TREEVIEW}))
        throw Tesvil::exception("Can't create the rubric tree");
}

// Items

LRESULT VeskCustomTreeCtrl::Send(UINT message, WPARAM wParam, HTREEITEM item) const {
    return SendMessageW(Handle(), message, wParam, reinterpret_cast<LPARAM>(item));
}

HTREEITEM VeskCustomTreeCtrl::Find(const std::function<bool(HTREEITEM)>& matches, HTREEITEM start,
                                   bool recursive) const {
    for (HTREEITEM child = TreeView_GetNextItem(Handle(), start, TVGN_CHILD); child;
         child = TreeView_GetNextItem(Handle(), child, TVGN_NEXT)) {
        if (matches(child))
            return child;
        if (const HTREEITEM below = recursive ? Find(matches, child, true) : nullptr)
            return below;
    }
    return nullptr;
}

HTREEITEM VeskCustomTreeCtrl::FindItem(std::uint32_t data, HTREEITEM start, bool recursive) const {
    return Find([&](HTREEITEM item) { return m_configurator.ItemDataMatches(GetItemData(item), data); }, start,
                recursive);
}

HTREEITEM VeskCustomTreeCtrl::FindItemByText(std::wstring_view text, HTREEITEM start, bool recursive) const {
    const auto matches = [&](HTREEITEM item) {
        return m_configurator.IsLeafRubric(item) && EqualNoCase(TreeView_GetItem(Handle(), item).text, text);
    };
    return Find(matches, start, recursive);
}

std::uint32_t VeskCustomTreeCtrl::GetItemData(HTREEITEM item) const {
    return static_cast<std::uint32_t>(TreeView_GetItem(Handle(), item).lParam);
}

HTREEITEM VeskCustomTreeCtrl::InsertItem(std::wstring text, std::uint32_t data, HTREEITEM parent, HTREEITEM after) {
    return TreeView_InsertItem(
        Handle(), {parent, after, {.mask = TVIF_TEXT | TVIF_PARAM, .text = std::move(text), .lParam = data}});
}

void VeskCustomTreeCtrl::SetItemData(HTREEITEM item, std::uint32_t data) {
    const TVITEMW change{.mask = TVIF_PARAM, .hItem = item, .lParam = data};
    SendMessageW(Handle(), TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&change));
}

void VeskCustomTreeCtrl::AddItemState(HTREEITEM item, UINT state) {
    const TVITEMW change{.mask = TVIF_STATE, .hItem = item, .state = state, .stateMask = state};
    SendMessageW(Handle(), TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&change));
}

void VeskCustomTreeCtrl::ExpandAll(HTREEITEM item) {
    Expand(item);
    for (HTREEITEM child = TreeView_GetNextItem(Handle(), item, TVGN_CHILD); child;
         child = TreeView_GetNextItem(Handle(), child, TVGN_NEXT))
        ExpandAll(child);
}

// Messages

LRESULT VeskCustomTreeCtrl::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        if (!IsEmpty())
            break;
        PaintEmptyTree(PaintScope(Handle()), ClientRectOf(Handle()), m_configurator.GetPaintManager());
        return 0;

    case WM_SIZE:
        if (IsEmpty())
            InvalidateRect(Handle(), nullptr, TRUE);
        break;

    case WM_LBUTTONDOWN:
        if (IsInert(ItemAt(PointOf(lParam))))
            return 0;
        break;

    case WM_SETCURSOR:
        if (const HTREEITEM item = LOWORD(lParam) == HTCLIENT ? ItemUnderMouse() : nullptr;
            item && m_configurator.SetCursorForItem(item))
            return TRUE;
        break;

    case WM_NCHITTEST:
        if (IsInSizeBox(PointOf(lParam)))
            return HTBOTTOMRIGHT;
        break;
    }
    return WindowObject::OnMessage(message, wParam, lParam);
}

std::optional<LRESULT> VeskCustomTreeCtrl::OnReflected(UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_NOTIFY)
        return std::nullopt;

    const auto changedItem = [&] { return reinterpret_cast<const NMTREEVIEWW*>(lParam)->itemNew.hItem; };
    switch (reinterpret_cast<const NMHDR*>(lParam)->code) {
    case NM_CUSTOMDRAW: return DrawRubricTree(Handle(), m_configurator, *reinterpret_cast<NMTVCUSTOMDRAW*>(lParam));
    case NM_CLICK: return !OnClick();
    case NM_KILLFOCUS: m_configurator.OnKillFocus(); return 0;
    case TVN_ITEMEXPANDING: return m_configurator.IsLeafRubric(changedItem());

    case NM_DBLCLK:
        if (const HTREEITEM item = ItemUnderMouse())
            m_configurator.OnItemActivated(item);
        return TRUE;

    case TVN_SELCHANGED:
        // Else whoever clicked a branch could not go on by keyboard: a disabled OK button also stops Enter.
        if (m_configurator.IsLeafRubric(changedItem()) && m_configurator.IsEnabled(changedItem()))
            m_configurator.UpdateOkButton();
        return 0;
    }
    return std::nullopt;
}

/// False when the click is to be ignored.
bool VeskCustomTreeCtrl::OnClick() {
    const HTREEITEM item = ItemUnderMouse();
    if (!item || IsInert(item))
        return !item;

    SelectItem(item);
    m_configurator.UpdateOkButton();
    OnItemClicked();
    return true;
}

HTREEITEM VeskCustomTreeCtrl::ItemAt(POINT point) const {
    TVHITTESTINFO hit{point};
    SendMessageW(Handle(), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    return hit.flags & TVHT_ONITEM ? hit.hItem : nullptr;
}

HTREEITEM VeskCustomTreeCtrl::ItemUnderMouse() const {
    POINT point = PointOf(GetMessagePos());
    ScreenToClient(Handle(), &point);
    return ItemAt(point);
}

bool VeskCustomTreeCtrl::IsInert(HTREEITEM item) const {
    return item && (m_configurator.IsKeywordLine(item) || !m_configurator.IsEnabled(item));
}

/// The box where the two scroll bars meet, if both show.
bool VeskCustomTreeCtrl::IsInSizeBox(POINT screenPoint) const {
    const RECT window = WindowRectOf(Handle()), client = ClientRectOf(Handle());
    const int barWidth = GetSystemMetrics(SM_CXVSCROLL), barHeight = GetSystemMetrics(SM_CYHSCROLL);
    const RECT box{window.right - barWidth, window.bottom - barHeight, window.right, window.bottom};
    return Width(window) - Width(client) >= barWidth && Height(window) - Height(client) >= barHeight &&
           PtInRect(&box, screenPoint);
}
