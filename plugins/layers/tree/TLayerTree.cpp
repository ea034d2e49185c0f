#include "plugins/layers/tree/TLayerTree.h"

#include "platform/windows/MessageBox.h"
#include "platform/windows/Skin.h"

namespace LumoLayer {
namespace {

constexpr COLORREF kReleaseColour = RGB(0xB3, 0x26, 0x1E);
constexpr COLORREF kAddressColour = RGB(0x1D, 0x7A, 0x3E);

void ForgetNodes(TUIObject& object) {
    object.FNode = nullptr;
    if (const auto* folder = dynamic_cast<const TUIFolder*>(&object))
        for (int index = 0; index < folder->ChildCount(); ++index)
            ForgetNodes(folder->Child(index));
}

/// Of the objects below the folder that are in the tree, the first one that fits; null when there is none.
template <class Condition>
TUIObject* FindInTree(const TUIFolder& folder, const Condition& fits) {
    const bool isTop = !folder.FParent;
    for (int index = 0; index < folder.ChildCount(); ++index) {
        TUIObject& child = folder.Child(index);
        if (isTop ? !child.FNode : folder.FHideContents)
            continue;
        if (fits(child))
            return &child;
        if (TUIObject* found = child.IsFolder() ? FindInTree(static_cast<TUIFolder&>(child), fits) : nullptr)
            return found;
    }
    return nullptr;
}

} // namespace

TLayerTree::TLayerTree(TLayerSession& session, HWND parent, Events events)
    : m_session(session), m_events(std::move(events)) {
    Create({.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT |
                     TVS_SHOWSELALWAYS | TVS_MULTISELECT,
            .parent = parent,
            .baseClass = WC_TREEVIEW});
    SendMessageW(Handle(), TVM_SETIMAGELIST, TVSIL_NORMAL, reinterpret_cast<LPARAM>(m_pictures.List()));
}

// Items

TVITEMW TLayerTree::Describe(const TUIObject& object) {
    const int picture = m_pictures.IndexOf(object);
    const auto* folder = dynamic_cast<const TUIFolder*>(&object);
    const bool hasMore = folder && folder->ChildCount() > 0 && !folder->FHideContents && !folder->Child(0).FNode;
    return {.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE | TVIF_CHILDREN | TVIF_PARAM,
            .hItem = object.FNode,
            .text = object.GetDisplayName(),
            .iImage = picture,
            .iSelectedImage = picture,
            .cChildren = hasMore,
            .lParam = static_cast<LPARAM>(object.FHandle)};
}

void TLayerTree::DescribeNode(const TUIObject& object) {
    const TVITEMW item = Describe(object);
    SendMessageW(Handle(), TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&item));
}

void TLayerTree::AddNode(TUIObject& object, HTREEITEM parent, HTREEITEM before) {
    const TVITEMW item = Describe(object);
    object.FNode = before ? TreeView_InsertItemBefore(Handle(), before, item)
                          : TreeView_InsertItem(Handle(), {.hParent = parent, .item = item});
}

void TLayerTree::AddChildNodes(TUIFolder& folder) {
    for (int index = 0; index < folder.ChildCount() && !folder.FHideContents; ++index)
        if (!folder.Child(index).FNode)
            AddNode(folder.Child(index), folder.FNode);
    DescribeNode(folder);
}

bool TLayerTree::Holds(const TUIObject& object) const {
    const TUIFolder* const folder = object.FParent;
    return object.FNode || (folder && !folder->FHideContents && Holds(*folder));
}

void TLayerTree::NeedNode(TUIObject& object) {
    if (object.FNode || !Holds(object))
        return;
    NeedNode(*object.FParent);
    AddChildNodes(*object.FParent);
}

void TLayerTree::AddObjectNode(TUIObject& object, TUIFolder* folder) {
    if (!folder || folder == m_session.Document.get())
        AddNode(object, TVI_ROOT);
    else if (folder->FNode && TreeView_GetNextItem(Handle(), folder->FNode, TVGN_CHILD))
        AddChildNodes(*folder);
    else
        RefreshNode(*folder);
}

void TLayerTree::Clear() {
    SendMessageW(Handle(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(TVI_ROOT));
    ForgetNodes(*m_session.Document);
}

void TLayerTree::DeleteNode(TUIObject& object) {
    const HTREEITEM item = object.FNode;
    ForgetNodes(object);
    if (item)
        SendMessageW(Handle(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(item));
}

void TLayerTree::RefreshNode(TUIObject& object) {
    if (!object.FNode)
        return;
    DescribeNode(object);
    auto* folder = dynamic_cast<TUIFolder*>(&object);
    if (!folder)
        return;

    if (HasNodesOf(*folder)) {
        for (int index = 0; index < folder->ChildCount(); ++index)
            RefreshNode(folder->Child(index));
        return;
    }
    while (const HTREEITEM child = TreeView_GetNextItem(Handle(), folder->FNode, TVGN_CHILD))
        SendMessageW(Handle(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(child));
    for (int index = 0; index < folder->ChildCount(); ++index)
        ForgetNodes(folder->Child(index));
    if (TreeView_GetItem(Handle(), folder->FNode).state & TVIS_EXPANDEDONCE)
        AddChildNodes(*folder);
    else
        DescribeNode(*folder);
}

/// Whether its children, and no others, have items below the folder's own. A reload replaces all of them.
bool TLayerTree::HasNodesOf(const TUIFolder& folder) const {
    const bool hasItems = TreeView_GetNextItem(Handle(), folder.FNode, TVGN_CHILD);
    const bool needsItems = folder.ChildCount() > 0 && !folder.FHideContents;
    return hasItems == needsItems && (!needsItems || folder.Child(0).FNode);
}

void TLayerTree::Expand(const TUIFolder& folder) {
    SendMessageW(Handle(), TVM_EXPAND, TVE_EXPAND, reinterpret_cast<LPARAM>(folder.FNode));
}

// Finding objects

TUIObject* TLayerTree::ObjectOf(HTREEITEM item) const {
    const TVITEMW found = TreeView_GetItem(Handle(), item);
    return found.hItem ? m_session.Document->FindObject(static_cast<ULONG>(found.lParam)) : nullptr;
}

std::vector<TUIObject*> TLayerTree::Selected() const {
    std::vector<TUIObject*> selected;
    for (HTREEITEM item = nullptr; (item = TreeView_GetNextItem(Handle(), item, TVGN_NEXTSELECTED));)
        if (TUIObject* object = ObjectOf(item))
            selected.push_back(object);
    return selected;
}

void TLayerTree::Select(TUIObject* object) {
    if (object)
        NeedNode(*object);
    SendMessageW(Handle(), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(object ? object->FNode : nullptr));
}

TUIObject* TLayerTree::First() const {
    return ObjectOf(TreeView_GetNextItem(Handle(), nullptr, TVGN_ROOT));
}

TUIObject* TLayerTree::Relative(const TUIObject& object, WPARAM relation) const {
    return ObjectOf(TreeView_GetNextItem(Handle(), object.FNode, relation));
}

TUIObject* TLayerTree::Before(const TUIObject& object) const {
    TUIObject* previous = Relative(object, TVGN_PREVIOUS);
    return previous ? previous : Relative(object, TVGN_PARENT);
}

TUIObject* TLayerTree::FindNotesFolder() const {
    return FindInTree(*m_session.Document,
                      [](const TUIObject& object) { return object.IsFolder() && object.FSpecial; });
}

int TLayerTree::CountTimeSpans() const {
    int count = 0;
    FindInTree(*m_session.Document, [&](const TUIObject& object) {
        count += object.FHasTimeSpan;
        return false;
    });
    return count;
}

// Input and colours

HTREEITEM TLayerTree::ItemUnderPointer() const {
    TVHITTESTINFO hit{PointFromLParam(GetMessagePos()), 0, nullptr};
    ScreenToClient(Handle(), &hit.pt);
    SendMessageW(Handle(), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    return hit.flags & TVHT_ONITEM ? hit.hItem : nullptr;
}

LRESULT TLayerTree::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_CONTEXTMENU)
        return WindowObject::OnMessage(message, wParam, lParam);
    OpenMenu(PointFromLParam(lParam));
    return 0;
}

/// The keyboard gives the point (-1, -1): then the menu opens below the selected item.
void TLayerTree::OpenMenu(POINT screenPoint) {
    if (screenPoint == POINT{-1, -1}) {
        RECT rect{};
        TreeView_GetItemRect(Handle(), TreeView_GetNextItem(Handle(), nullptr, TVGN_CARET), &rect, TRUE);
        screenPoint = {rect.left, rect.bottom};
        ClientToScreen(Handle(), &screenPoint);
    }
    m_events.onContextMenu(screenPoint);
}

std::optional<LRESULT> TLayerTree::OnReflected(UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_NOTIFY)
        return std::nullopt;
    const auto& notice = *reinterpret_cast<NMTREEVIEWW*>(lParam);
    switch (notice.hdr.code) {
    case NM_CUSTOMDRAW: return OnDraw(*reinterpret_cast<NMTVCUSTOMDRAW*>(lParam));
    case NM_RCLICK:
        if (TUIObject* object = ObjectOf(ItemUnderPointer()))
            Select(object);
        return 0;
    case NM_DBLCLK:
        if (!ItemUnderPointer())
            return 0;
        m_events.onDoubleClick();
        return 1;
    case TVN_SELCHANGED: m_events.onSelection(); return 0;
    case TVN_ITEMEXPANDING:
        if (auto* folder = dynamic_cast<TUIFolder*>(ObjectOf(notice.itemNew.hItem));
            folder && notice.action == TVE_EXPAND)
            AddChildNodes(*folder);
        return 0;
    case TVN_BEGINDRAG: return BeginDrag();
    case TVN_DRAGOVER: return DragOver(notice.itemNew.hItem);
    case TVN_ENDDRAG: EndDrag(notice.itemNew.hItem, notice.action); return 0;
    default: return std::nullopt;
    }
}

LRESULT TLayerTree::OnDraw(NMTVCUSTOMDRAW& drawing) const {
    if (drawing.nmcd.dwDrawStage == CDDS_PREPAINT)
        return CDRF_NOTIFYITEMDRAW;
    if (TUIObject* object = m_session.Document->FindObject(static_cast<ULONG>(drawing.nmcd.lItemlParam)))
        drawing.clrText = ColourOf(*object).value_or(drawing.clrText);
    return CDRF_DODEFAULT;
}

std::optional<COLORREF> TLayerTree::ColourOf(TUIObject& object) const {
    if (!object.GetVisible())
        return GetControlColours().mutedText;
    if (object.IsFolder() && !m_session.Document->IsInUserPart(object))
        return kReleaseColour;
    const auto* point = dynamic_cast<const TUIPoint*>(&object);
    return point && point->FByAddress ? std::optional(kAddressColour) : std::nullopt;
}

// Dragging

bool TLayerTree::BeginDrag() {
    m_session.Document->FReloads.PauseGroupTimers();
    for (HTREEITEM item = nullptr; (item = TreeView_GetNextItem(Handle(), item, TVGN_NEXTSELECTED));)
        m_draggedNodes.push_back(item);
    return true;
}

std::vector<TUIObject*> TLayerTree::DraggedObjects() const {
    std::vector<TUIObject*> dragged;
    for (const HTREEITEM item : m_draggedNodes)
        if (TUIObject* object = ObjectOf(item))
            dragged.push_back(object);
    return dragged;
}

bool TLayerTree::DragOver(HTREEITEM item) {
    return FindDropPlace(*m_session.Document, ObjectOf(item), DraggedObjects()).has_value();
}

void TLayerTree::EndDrag(HTREEITEM item, bool drops) {
    const std::vector<TUIObject*> dragged = DraggedObjects();
    m_draggedNodes.clear();
    m_session.Document->FReloads.StartGroupTimers();
    const auto place = FindDropPlace(*m_session.Document, ObjectOf(item), dragged);
    if (!drops || !place || dragged.empty())
        return;
    if (const auto refusal = FindRefusal(*place, dragged))
        MessageBoxW(m_session.View.GetHandle(), refusal->text, refusal->caption, MB_ICONERROR);
    else
        Move(dragged, *place);
}

void TLayerTree::Move(const std::vector<TUIObject*>& dragged, const DropPlace& place) {
    for (TUIObject* object : dragged)
        DeleteNode(*object);
    MoveObjects(place, dragged);
    for (TUIObject* object : dragged)
        if (place.before)
            AddNode(*object, nullptr, place.before->FNode);
        else
            AddObjectNode(*object, &place.folder);
    Select(Holds(*dragged.front()) ? dragged.front() : &place.folder);
    m_session.Map.Invalidate(true);
}

} // namespace LumoLayer
