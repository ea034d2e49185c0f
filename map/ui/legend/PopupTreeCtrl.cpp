#include "map/ui/legend/PopupTreeCtrl.h"

#include "core/drawing/AddToImageList.h"
#include "map/engine/device/JQRaster.h"
#include "platform/drawing/WinImage.h"
#include "platform/windows/Input.h"
#include "ui/frame/VeskPaintManager.h"

namespace {

constexpr int kImageSide = 16;

int NextControlId() {
    static int next = 1008;
    return next++;
}

UINT StateImageOf(LegendState state) {
    constexpr UINT kUnchecked = 1, kChecked = 2, kMixed = 3;
    return INDEXTOSTATEIMAGEMASK(state == LegendState::On ? kChecked : state == LegendState::Off ? kUnchecked : kMixed);
}

} // namespace

PopupTreeCtrl::PopupTreeCtrl(MapInfoLayerDataTree& legend, HWND parent) : m_legend(legend) {
    if (!Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT |
                          TVS_SINGLEEXPAND | TVS_NOSCROLL,
                 .parent = parent,
                 .id = NextControlId(),
                 .baseClass = WC_TREEVIEW}))
        throw std::runtime_error("Can't create the tree of layers");

    m_images = ImageList_Create(kImageSide, kImageSide, ILC_COLOR32 | ILC_MASK, 0, 1);
    m_stateImages = GetVeskPaintManager().GetTreeStateImages();
    SendMessageW(Handle(), TVM_SETIMAGELIST, TVSIL_NORMAL, reinterpret_cast<LPARAM>(m_images));
    SendMessageW(Handle(), TVM_SETIMAGELIST, TVSIL_STATE, reinterpret_cast<LPARAM>(m_stateImages));
    InsertAll(legend.GetChildren(*legend.GetRoot()));
}

PopupTreeCtrl::~PopupTreeCtrl() {
    Destroy();
    ImageList_Destroy(m_images);
    ImageList_Destroy(m_stateImages);
}

void PopupTreeCtrl::InsertAll(const LegendTreeNodes& nodes) {
    for (const auto& node : nodes) {
        if (node->hidden)
            continue;
        EnsureItem(node->item);
        InsertAll(node->children);
    }
}

void PopupTreeCtrl::EnsureItem(const LegendItemPtr& item) {
    const LegendItemPtr parent = item->GetParent();
    if (!parent || FindRow(item->GetId()))
        return;
    EnsureItem(parent);
    Insert(*item, parent->GetParent() ? FindRow(parent->GetId()) : TVI_ROOT);
}

void PopupTreeCtrl::Insert(const ILegendItem& item, HTREEITEM parent) {
    const auto picture = item.GetImage();
    const int image = picture ? AddToImageList(m_images, *picture->GetImage()) : -1;
    TreeView_InsertItem(Handle(),
                        {.hParent = parent,
                         .hInsertAfter = FindPredecessor(parent, item.GetPlacementKey()),
                         .item = {.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_PARAM | TVIF_STATE | TVIF_SELECTEDIMAGE,
                                  .state = StateImageOf(m_legend.GetState(item)),
                                  .stateMask = TVIS_STATEIMAGEMASK,
                                  .text = item.GetCaption(),
                                  .iImage = image,
                                  .iSelectedImage = image,
                                  .lParam = item.GetId()}});
}

HTREEITEM PopupTreeCtrl::FindPredecessor(HTREEITEM parent, const std::wstring& key) const {
    HTREEITEM last = TVI_FIRST;
    for (HTREEITEM row = Next(parent, TVGN_CHILD); row; row = Next(row, TVGN_NEXT))
        if (const LegendItemPtr sibling = m_legend.GetItemById(IdOf(row)); sibling && sibling->GetPlacementKey() < key)
            last = row;
    return last;
}

HTREEITEM PopupTreeCtrl::FindRow(LegendId id, HTREEITEM parent) const {
    for (HTREEITEM row = Next(parent, TVGN_CHILD); row; row = Next(row, TVGN_NEXT))
        if (const HTREEITEM found = IdOf(row) == id ? row : FindRow(id, row))
            return found;
    return nullptr;
}

void PopupTreeCtrl::SetState(const ILegendItem& item, LegendState state) {
    const TVITEMW row{.mask = TVIF_STATE,
                      .hItem = FindRow(item.GetId()),
                      .state = StateImageOf(state),
                      .stateMask = TVIS_STATEIMAGEMASK};
    if (row.hItem)
        SendMessageW(Handle(), TVM_SETITEM, 0, reinterpret_cast<LPARAM>(&row));
}

void PopupTreeCtrl::DeleteItem(const ILegendItem& item) {
    if (const HTREEITEM row = FindRow(item.GetId()))
        SendMessageW(Handle(), TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(row));
}

SIZE PopupTreeCtrl::Measure() const {
    SIZE size{};
    for (HTREEITEM row = Next(nullptr, TVGN_ROOT); row; row = Next(row, TVGN_NEXTVISIBLE)) {
        RECT text{};
        TreeView_GetItemRect(Handle(), row, &text, TRUE);
        size.cx = std::max(size.cx, text.right);
        size.cy += SendMessageW(Handle(), TVM_GETITEMHEIGHT, 0, 0);
    }
    return size;
}

std::optional<LRESULT> PopupTreeCtrl::OnReflected(UINT message, WPARAM, LPARAM lParam) {
    if (message != WM_NOTIFY)
        return std::nullopt;
    const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
    if (code == NM_CLICK || code == NM_DBLCLK)
        return OnClick();
    if (code == TVN_KEYDOWN && reinterpret_cast<const NMTVKEYDOWN*>(lParam)->wVKey == VK_SPACE)
        return Toggle(Next(nullptr, TVGN_CARET));
    return std::nullopt;
}

bool PopupTreeCtrl::OnClick() {
    TVHITTESTINFO hit{.pt = PointFromLParam(GetMessagePos())};
    ScreenToClient(Handle(), &hit.pt);
    SendMessageW(Handle(), TVM_HITTEST, 0, reinterpret_cast<LPARAM>(&hit));
    if (!(hit.flags & TVHT_ONITEMSTATEICON))
        return false;
    SendMessageW(Handle(), TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(hit.hItem));
    return Toggle(hit.hItem);
}

bool PopupTreeCtrl::Toggle(HTREEITEM row) {
    if (row)
        m_legend.ToggleState(IdOf(row));
    return row != nullptr;
}
