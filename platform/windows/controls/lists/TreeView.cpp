#include "platform/windows/TreeView.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/HeldKeys.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/lists/ItemTree.h"
#include "platform/windows/controls/lists/RowList.h"
#include "platform/windows/controls/lists/RowPictures.h"
#include "platform/windows/controls/lists/TreeSelection.h"

namespace Platform {
namespace {

constexpr int kIndent = 20;
constexpr int kRowPadding = 5;
constexpr POINT kTextOffset{2, 1};
constexpr int kButtonSize = 12;

/// How far the pointer must go with an item before that counts as dragging.
constexpr int kDragDistance = 4;

/// While something is dragged to the upper or lower edge, the rows go by.
constexpr UINT_PTR kDragTimer = 1;
constexpr UINT kDragScrollInterval = 60;
constexpr int kDragScrollEdge = 12;

HTREEITEM HandleOf(const TreeNode* node) {
    return node ? node->item.hItem : nullptr;
}

/// Where the pieces of a row begin in the client area, each ending at the next.
struct Columns {
    int button;
    int state;
    int picture;
    int label;
    int end;
};

/// Whoever is notified may change the tree, so items are held by their handles across notifications.
class TreeView final : public RowList {
public:
    using RowList::RowList;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (const std::optional<LRESULT> answer = OnItemMessage(message, wParam, lParam))
            return *answer;

        Arrange();
        switch (message) {
        case TVM_HITTEST: return reinterpret_cast<LRESULT>(HitTest(Pointee<TVHITTESTINFO>(lParam)));
        case TVM_GETITEMRECT: return TellRect(Pointee<RectRequest>(lParam), wParam);
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: OnPress(PointFromLParam(lParam), message == WM_LBUTTONDBLCLK); break;
        case WM_LBUTTONUP: OnRelease(); break;
        case WM_RBUTTONDOWN:
            SetFocus(m_window);
            SendNotify(NM_RCLICK);
            break;
        case WM_MOUSEMOVE: OnMouseMove(PointFromLParam(lParam), wParam & MK_LBUTTON); break;
        case WM_MOUSELEAVE: m_pressed.reset(); break;
        case WM_TIMER: ScrollForDrag(); break;
        case WM_CAPTURECHANGED: EndDrag(false); break;
        case WM_GETDLGCODE:
            if (m_dragging)
                return DLGC_WANTALLKEYS;
            break;
        case WM_KEYDOWN:
            if (OnKey(wParam))
                return 0;
            break;
        case WM_SETFOCUS: SendNotify(NM_SETFOCUS); break;
        case WM_KILLFOCUS: SendNotify(NM_KILLFOCUS); break;
        case WM_SETFONT: m_tree.ForgetTextWidths(); break;
        }
        return RowList::OnMessage(message, wParam, lParam);
    }

    struct RectRequest {
        HTREEITEM item;
        RECT rect;
    };

private:
    /// The messages that need no layout, or see to it themselves.
    std::optional<LRESULT> OnItemMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        const auto item = reinterpret_cast<HTREEITEM>(lParam);
        switch (message) {
        case TVM_INSERTITEM: return reinterpret_cast<LRESULT>(Insert(Pointee<TVINSERTSTRUCTW>(lParam)));
        case TVM_GETITEM: return GetItem(Pointee<TVITEMW>(lParam));
        case TVM_SETITEM: return SetItem(Pointee<TVITEMW>(lParam));
        case TVM_DELETEITEM: return Delete(item);
        case TVM_EXPAND: return Expand(item, wParam, !(ItemOf(item).state & TVIS_EXPANDEDONCE));
        case TVM_GETNEXTITEM: return reinterpret_cast<LRESULT>(HandleOf(Relative(item, wParam)));
        case TVM_SELECTITEM: return wParam == TVGN_CARET ? Select(item) : ScrollToTop(item);
        case TVM_ENSUREVISIBLE: return BringIntoView(item);
        case TVM_GETCOUNT: return m_tree.Count();
        case TVM_GETINDENT: return kIndent;
        case TVM_GETITEMHEIGHT: return RowHeight();
        case TVM_GETTOOLTIPS: return reinterpret_cast<LRESULT>(Tips());
        case TVM_SETIMAGELIST:
            Disarrange();
            return reinterpret_cast<LRESULT>(std::exchange(wParam == TVSIL_STATE ? m_statePictures : m_pictures,
                                                           reinterpret_cast<HIMAGELIST>(lParam)));
        default: return std::nullopt;
        }
    }

    // Rows

    int RowCount() const override { return static_cast<int>(m_rows.size()); }
    int SelectedRow() const override { return RowOf(m_selection); }
    bool IsRowSelected(int row) const override { return m_selected.Contains(HandleOf(m_rows[row])); }
    std::wstring RowText(int row) const override { return m_rows[row]->item.text; }
    int TextRight(int row) const override { return ColumnsOf(*m_rows[row]).end; }
    std::optional<bool> RowCheck(int row) const override { return CheckOf(m_rows[row]->item.state); }
    Bars WantedBars() const override { return Style() & TVS_NOSCROLL ? Bars::Never : Bars::WhenNeeded; }

    /// The keys go past the items that the owner refuses.
    void ChooseRow(int row) override {
        const int step = row < SelectedRow() ? -1 : 1;
        while (HasRow(row) && !Select(HandleOf(m_rows[row])))
            row += step;
    }

    int RowHeight() const override {
        return std::max({LineHeight() + kRowPadding, PictureRoom(m_pictures).cy, PictureRoom(m_statePictures).cy});
    }

    /// The rows are dropped at once, for their items may be gone.
    void Disarrange() {
        m_rows.clear();
        RequestArranging();
    }

    void ArrangeRows() override {
        m_rows = m_tree.ListRows();
        int width = 0;
        for (TreeNode* node : m_rows) {
            if (node->textWidth < 0)
                node->textWidth = MeasureText(node->item.text, DT_SINGLELINE | DT_NOPREFIX, 0, FontOf(*node)).cx;
            width = std::max(width, ColumnsOf(*node).end + Offset().x);
        }
        SetContentSize(Style() & TVS_NOSCROLL ? SIZE{} : SIZE{width, RowCount() * RowHeight()});
    }

    int RowOf(HTREEITEM item) const {
        const TreeNode* node = m_tree.Find(item);
        return node && HasRow(node->row) && m_rows[node->row] == node ? node->row : kNoRow;
    }

    TreeNode* NodeAt(int row) const { return HasRow(row) ? m_rows[row] : nullptr; }
    HFONT FontOf(const TreeNode& node) const { return node.item.state & TVIS_BOLD ? BoldVariant(Font()) : Font(); }

    Columns ColumnsOf(const TreeNode& node) const {
        const int state = (node.level + (Style() & TVS_LINESATROOT ? 1 : 0)) * kIndent - Offset().x;
        const int stateRoom = m_statePictures ? PictureRoom(m_statePictures).cx : kCheckBoxRoom;
        const int picture = state + (StatePictureOf(node.item.state) ? stateRoom : 0);
        const int label = picture + (node.item.iImage >= 0 ? PictureRoom(m_pictures).cx : 0);
        return {state - kIndent, state, picture, label, label + node.textWidth + 2 * kTextOffset.x};
    }

    RECT LabelRect(int row) const {
        const Columns columns = ColumnsOf(*m_rows[row]);
        const RECT rect = RowRect(row);
        return {columns.label, rect.top + (Height(rect) - LineHeight()) / 2 - kTextOffset.y, columns.end, rect.bottom};
    }

    bool TellRect(RectRequest& request, bool textOnly) const {
        const int row = RowOf(request.item);
        if (row != kNoRow)
            request.rect = textOnly ? LabelRect(row) : RowRect(row);
        return row != kNoRow;
    }

    HTREEITEM HitTest(TVHITTESTINFO& hit) const {
        const TreeNode* node = NodeAt(RowAt(hit.pt));
        hit.flags = node ? PieceAt(*node, hit.pt.x) : TVHT_NOWHERE;
        return hit.hItem = HandleOf(node);
    }

    UINT PieceAt(const TreeNode& node, int x) const {
        const Columns columns = ColumnsOf(node);
        if (x < columns.state)
            return x >= columns.button && ShowsButton(node) ? TVHT_ONITEMBUTTON : TVHT_ONITEMINDENT;
        if (x < columns.label)
            return x < columns.picture ? TVHT_ONITEMSTATEICON : TVHT_ONITEMICON;
        return x < columns.end ? TVHT_ONITEMLABEL : TVHT_ONITEMRIGHT;
    }

    bool ShowsButton(const TreeNode& node) const { return node.HasButton() && (Style() & TVS_HASBUTTONS); }

    // Items

    TVITEMW ItemOf(HTREEITEM handle) const {
        const TreeNode* node = m_tree.Find(handle);
        TVITEMW item = node ? node->item : TVITEMW{};
        item.cChildren = node && node->HasButton();
        return item;
    }

    bool GetItem(TVITEMW& item) const {
        item = ItemOf(item.hItem);
        return item.hItem != nullptr;
    }

    HTREEITEM Insert(TVINSERTSTRUCTW insertion) {
        TreeNode* parent = m_tree.FindParent(insertion.hParent);
        if (!parent)
            return nullptr;
        insertion.item.hItem = m_tree.Insert(*parent, insertion.hInsertAfter).item.hItem;
        SetItem(insertion.item);
        return insertion.item.hItem;
    }

    bool SetItem(const TVITEMW& change) {
        TreeNode* node = m_tree.Find(change.hItem);
        if (!node)
            return false;
        const auto take = [&](UINT bit, auto member) {
            if (change.mask & bit)
                node->item.*member = change.*member;
        };
        take(TVIF_TEXT, &TVITEMW::text);
        take(TVIF_IMAGE, &TVITEMW::iImage);
        take(TVIF_SELECTEDIMAGE, &TVITEMW::iSelectedImage);
        take(TVIF_CHILDREN, &TVITEMW::cChildren);
        take(TVIF_PARAM, &TVITEMW::lParam);
        node->item.state =
            WithStateBits(node->item.state, change.state, change.mask & TVIF_STATE ? change.stateMask : 0);
        node->textWidth = -1;
        Disarrange();
        return true;
    }

    bool Delete(HTREEITEM item) {
        TreeNode* node = m_tree.FindParent(item);
        if (!node)
            return false;
        if (!node->parent)
            ScrollTo({});
        Disarrange();
        m_tree.Delete(*node);
        m_selected.ForgetDeleted();
        return true;
    }

    TreeNode* Relative(HTREEITEM item, WPARAM relation) {
        TreeNode* node = m_tree.Find(item);
        switch (relation) {
        case TVGN_ROOT: return Relative(TVI_ROOT, TVGN_CHILD);
        case TVGN_CARET: return m_tree.Find(m_selection);
        case TVGN_NEXTSELECTED: return m_tree.Find(m_selected.After(item));
        case TVGN_PARENT: return node ? node->ParentItem() : nullptr;
        case TVGN_NEXT: return node ? node->Next() : nullptr;
        case TVGN_PREVIOUS: return node ? node->Previous() : nullptr;
        case TVGN_CHILD:
            node = m_tree.FindParent(item);
            return node && !node->children.empty() ? &node->children.front() : nullptr;
        }
        Arrange();
        if (relation == TVGN_FIRSTVISIBLE)
            return NodeAt(RowAtHeight(0));
        return RowOf(item) == kNoRow ? nullptr : NodeAt(RowOf(item) + (relation == TVGN_NEXTVISIBLE ? 1 : -1));
    }

    // Opening and selecting

    LRESULT Notify(UINT code, HTREEITEM item, UINT action = 0, HTREEITEM old = nullptr) const {
        NMTREEVIEWW notice{{}, action, ItemOf(old), ItemOf(item)};
        return SendNotify(code, notice.hdr);
    }

    bool Expand(HTREEITEM item, WPARAM action, bool notifies) {
        const TreeNode* before = m_tree.Find(item);
        if (!before || !before->HasButton())
            return false;
        const bool opens = action == TVE_TOGGLE ? !before->IsExpanded() : action == TVE_EXPAND;
        if (opens == before->IsExpanded())
            return true;
        const UINT done = opens ? TVE_EXPAND : TVE_COLLAPSE;
        const bool refused = notifies && Notify(TVN_ITEMEXPANDING, item, done);
        TreeNode* node = m_tree.Find(item);
        if (refused || !node)
            return false;

        node->item.state =
            opens ? node->item.state | TVIS_EXPANDED | TVIS_EXPANDEDONCE : node->item.state & ~TVIS_EXPANDED;
        Disarrange();
        if (const TreeNode* selected = m_tree.Find(m_selection); !opens && selected && selected->IsWithin(*node))
            Select(item);
        if (notifies)
            Notify(TVN_ITEMEXPANDED, item, done);
        return true;
    }

    /// Shows as many of the children as there is room for.
    void ExpandForUser(HTREEITEM item, WPARAM action) {
        Expand(item, action, true);
        Arrange();
        if (const TreeNode* node = NodeAt(RowOf(item)); node && node->IsExpanded())
            Reveal(RowTop(node->row), RowTop(node->row + 1 + static_cast<int>(node->children.size())));
    }

    bool BringIntoView(HTREEITEM item) {
        for (HTREEITEM above = item; (above = HandleOf(Relative(above, TVGN_PARENT)));)
            Expand(above, TVE_EXPAND, true);
        Arrange();
        RevealRow(RowOf(item));
        return RowOf(item) != kNoRow;
    }

    bool ScrollToTop(HTREEITEM item) {
        const bool shown = BringIntoView(item);
        if (shown)
            ScrollTo({0, RowTop(RowOf(item))});
        return shown;
    }

    /// Alone; null selects nothing.
    bool Select(HTREEITEM item) {
        return Select(item, item ? TreeSelection::Items{item} : TreeSelection::Items{}, item);
    }

    /// Selects these, with the keys going on from `item`.
    bool Select(HTREEITEM item, const TreeSelection::Items& selected, HTREEITEM anchor) {
        const HTREEITEM old = HandleOf(m_tree.Find(m_selection));
        const bool changes = item != old || selected != m_selected.Selected();
        if ((item && !m_tree.Find(item)) || (changes && Notify(TVN_SELCHANGING, item, 0, old)))
            return false;
        m_selection = item;
        m_selected.Set(selected, anchor);
        Repaint();
        BringIntoView(item);
        if (changes)
            Notify(TVN_SELCHANGED, item, 0, old);
        return true;
    }

    bool SelectsSeveral() const { return Style() & TVS_MULTISELECT; }

    void Toggle(HTREEITEM item) {
        if (const auto selected = m_selected.WithToggled(item))
            Select(item, *selected, item);
    }

    void SelectRangeTo(HTREEITEM item) {
        if (const auto selected = m_selected.RangeTo(item))
            Select(item, *selected, m_tree.Find(m_selected.Anchor()) ? m_selected.Anchor() : item);
    }

    /// Closes the branches that the selection has left.
    void ExpandAlone(HTREEITEM item, HTREEITEM old) {
        const auto holdsItem = [&](HTREEITEM branch) {
            return m_tree.Find(item) && m_tree.Find(item)->IsWithin(*m_tree.Find(branch));
        };
        for (HTREEITEM branch = old; m_tree.Find(branch) && !holdsItem(branch);
             branch = HandleOf(Relative(branch, TVGN_PARENT)))
            Expand(branch, TVE_COLLAPSE, true);
        ExpandForUser(item, item == old ? TVE_TOGGLE : TVE_EXPAND);
        Notify(TVN_SINGLEEXPAND, item, 0, old);
    }

    // Input

    void OnPress(POINT point, bool twice) {
        TVHITTESTINFO hit{point};
        const HTREEITEM item = HitTest(hit);
        const HTREEITEM old = m_selection;
        m_pressed.reset();
        m_selectsOnRelease = false;
        SetFocus(m_window);
        if (hit.flags == TVHT_ONITEMBUTTON)
            return ExpandForUser(item, TVE_TOGGLE);

        twice &= hit.flags != TVHT_ONITEMSTATEICON;
        if (SendNotify(twice ? NM_DBLCLK : NM_CLICK) || !SelectByClick(hit.flags & TVHT_ONITEM ? item : nullptr))
            return;
        m_pressed = twice ? std::nullopt : std::optional(point);
        if ((Style() & TVS_SINGLEEXPAND) && !twice)
            ExpandAlone(item, old);
        else if (!(Style() & TVS_SINGLEEXPAND) && twice)
            ExpandForUser(item, TVE_TOGGLE);
    }

    /// True when the click may also open or drag the item; null is a click beside all items. One of several selected
    /// items is selected alone only when the button is released, for the user may want to drag them all.
    bool SelectByClick(HTREEITEM item) {
        const bool extends = SelectsSeveral() && (IsKeyHeld(VK_CONTROL) || IsKeyHeld(VK_SHIFT));
        if (item && extends)
            IsKeyHeld(VK_SHIFT) ? SelectRangeTo(item) : Toggle(item);
        else if (!item && !extends && SelectsSeveral())
            Select(nullptr);
        if (!item || extends)
            return false;
        m_selectsOnRelease = m_selected.Selected().size() > 1 && m_selected.Contains(item);
        return m_selectsOnRelease ? Select(item, m_selected.Selected(), item) : Select(item);
    }

    void OnRelease() {
        m_pressed.reset();
        EndDrag(m_acceptsDrop);
        if (std::exchange(m_selectsOnRelease, false))
            Select(m_selection);
    }

    /// True when the key is used up.
    bool OnKey(WPARAM key) {
        if (m_dragging) {
            if (key == VK_ESCAPE)
                EndDrag(false);
            return true;
        }
        NMTVKEYDOWN notice{{}, static_cast<WORD>(key)};
        if (SendNotify(TVN_KEYDOWN, notice.hdr))
            return true;
        Arrange();
        if (SelectsSeveral() && OnSelectingKey(key))
            return true;
        const TreeNode* node = m_tree.Find(m_selection);
        if (!node)
            return false;

        const bool open = node->IsExpanded() && !node->children.empty();
        if (key == VK_ADD || (key == VK_RIGHT && !open))
            ExpandForUser(m_selection, TVE_EXPAND);
        else if (key == VK_RIGHT)
            Select(HandleOf(&node->children.front()));
        else if (key == VK_SUBTRACT)
            ExpandForUser(m_selection, TVE_COLLAPSE);
        else if (key == VK_LEFT && !(open && Expand(m_selection, TVE_COLLAPSE, true)))
            SelectParent();
        return false;
    }

    /// Shift takes in what the keys pass; with Ctrl they go by themselves, and Space selects.
    bool OnSelectingKey(WPARAM key) {
        if (key == VK_SPACE && IsKeyHeld(VK_CONTROL) && m_tree.Find(m_selection)) {
            Toggle(m_selection);
            return true;
        }
        const std::optional<int> row = RowAfterKey(key, SelectedRow(), RowCount());
        if (!row || !(IsKeyHeld(VK_SHIFT) || IsKeyHeld(VK_CONTROL)))
            return false;
        if (!IsKeyHeld(VK_SHIFT))
            Select(HandleOf(m_rows[*row]), m_selected.Selected(), m_selected.Anchor());
        else if (const HTREEITEM sibling = SiblingNear(*row))
            SelectRangeTo(sibling);
        return true;
    }

    /// Of the range's beginning: the next one from that row on, or else the last one before it.
    HTREEITEM SiblingNear(int row) const {
        const int step = row < SelectedRow() ? -1 : 1;
        const auto fits = [&](int candidate) { return m_selected.RangeTo(HandleOf(m_rows[candidate])).has_value(); };
        for (int next = row; HasRow(next); next += step)
            if (fits(next))
                return HandleOf(m_rows[next]);
        for (int previous = row; HasRow(previous) && previous != SelectedRow(); previous -= step)
            if (fits(previous))
                return HandleOf(m_rows[previous]);
        return nullptr;
    }

    // Dragging

    void OnMouseMove(POINT point, bool pressed) {
        if (m_dragging)
            return DragTo(point);
        if (!m_pressed || !pressed ||
            std::max(std::abs(point.x - m_pressed->x), std::abs(point.y - m_pressed->y)) < kDragDistance)
            return;
        const HTREEITEM item = HandleOf(NodeAt(RowAt(*m_pressed)));
        m_pressed.reset();
        if (!Notify(TVN_BEGINDRAG, item))
            return;
        m_selectsOnRelease = false;
        m_dragging = true;
        SetCapture(m_window);
        SetTimer(m_window, kDragTimer, kDragScrollInterval, nullptr);
        DragTo(point);
    }

    void DragTo(POINT point) {
        const RECT client = Client();
        const bool inside = PtInRect(&client, point);
        m_dragPoint = point;
        Arrange();
        Show(m_dropTarget, HandleOf(NodeAt(RowAt(point))));
        m_acceptsDrop = inside && Notify(TVN_DRAGOVER, m_dropTarget);
        SetCursor(LoadCursorW(nullptr, m_acceptsDrop ? IDC_ARROW : IDC_NO));
    }

    void ScrollForDrag() {
        const int before = Offset().y;
        const bool up = m_dragPoint.y < kDragScrollEdge;
        if (up || m_dragPoint.y >= Client().bottom - kDragScrollEdge)
            ScrollTo({Offset().x, before + (up ? -RowHeight() : RowHeight())});
        if (m_dragging && Offset().y != before)
            DragTo(m_dragPoint);
    }

    void EndDrag(bool drops) {
        if (!std::exchange(m_dragging, false))
            return;
        KillTimer(m_window, kDragTimer);
        LetGoOfMouse();
        SetCursor(LoadCursorW(nullptr, IDC_ARROW));
        const HTREEITEM target = m_dropTarget;
        Show<HTREEITEM>(m_dropTarget, nullptr);
        Notify(TVN_ENDDRAG, target, drops);
    }

    void SelectParent() {
        if (const TreeNode* parent = Relative(m_selection, TVGN_PARENT))
            Select(HandleOf(parent));
    }

    // Painting

    void Paint(HDC dc, const RECT& client) override {
        NMTVCUSTOMDRAW drawing{{{}, CDDS_PREPAINT, dc, client}};
        m_ownerDrawsItems = SendNotify(NM_CUSTOMDRAW, drawing.nmcd.hdr) & CDRF_NOTIFYITEMDRAW;
        RowList::Paint(dc, client);
    }

    void PaintRow(HDC dc, int row, const RECT& rect) override {
        const TreeNode& node = *m_rows[row];
        const RECT label = LabelRect(row);
        const std::wstring text = node.item.text;
        const bool selected = IsRowSelected(row);
        const bool marked = (row == SelectedRow() && HasFocus()) || (m_dragging && node.item.hItem == m_dropTarget);
        PaintBranches(dc, node, rect);
        PaintPictures(dc, node, CentreOf(rect).y);

        const int saved = SaveDC(dc);
        SelectObject(dc, FontOf(node));
        const bool concealed = selected && !HasFocus() && !(Style() & TVS_SHOWSELALWAYS);
        NMTVCUSTOMDRAW drawing{
            {{}, CDDS_ITEMPREPAINT, dc, rect, reinterpret_cast<UINT_PTR>(node.item.hItem), node.item.lParam},
            TextColour(GetControlColours().text),
            concealed ? Background() : RowColour(row)};
        const LRESULT wishes = m_ownerDrawsItems ? SendNotify(NM_CUSTOMDRAW, drawing.nmcd.hdr) : CDRF_DODEFAULT;
        const RECT ground{label.left - 1, rect.top, label.right + 1, rect.bottom};
        PaintOutlined(dc, ground, kControlRadius - 1, marked ? GetControlColours().accent : drawing.clrTextBk,
                      drawing.clrTextBk);
        PaintText(dc, text, {label.left + kTextOffset.x, label.top + kTextOffset.y, label.right, label.bottom},
                  DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP, drawing.clrText);
        if (wishes & CDRF_NOTIFYPOSTPAINT) {
            SetBkMode(dc, OPAQUE);
            SetBkColor(dc, drawing.clrTextBk);
            SelectObject(dc, SharedBrush(Background()));
            drawing.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
            SendNotify(NM_CUSTOMDRAW, drawing.nmcd.hdr);
        }
        RestoreDC(dc, saved);
    }

    void PaintBranches(HDC dc, const TreeNode& node, const RECT& rect) const {
        const Columns columns = ColumnsOf(node);
        const POINT joint{columns.button + kIndent / 2, CentreOf(rect).y};
        if (Style() & TVS_HASLINES) {
            const COLORREF colour = GetControlColours().line;
            const bool first = node.row == 0;
            FillSolidRect(dc, {joint.x, first ? joint.y : rect.top, joint.x + 1, node.IsLast() ? joint.y : rect.bottom},
                          colour);
            FillSolidRect(dc, {joint.x, joint.y, columns.state - kTextOffset.x, joint.y + 1}, colour);
            for (const TreeNode* above = node.ParentItem(); above; above = above->ParentItem())
                if (const int x = joint.x - (node.level - above->level) * kIndent; !above->IsLast())
                    FillSolidRect(dc, {x, rect.top, x + 1, rect.bottom}, colour);
        }
        if (ShowsButton(node)) {
            FillSolidRect(dc, {columns.button, joint.y - kButtonSize / 2, columns.state, joint.y + kButtonSize / 2},
                          Background());
            PaintChevron(dc, joint, node.IsExpanded() ? Direction::Down : Direction::Right,
                         TextColour(GetControlColours().mutedText));
        }
    }

    /// Without a list of state pictures, the states show as check boxes.
    void PaintPictures(HDC dc, const TreeNode& node, int middle) const {
        const Columns columns = ColumnsOf(node);
        const POINT centre{(columns.state + columns.picture) / 2, middle};
        if (const UINT state = StatePictureOf(node.item.state); state && m_statePictures)
            PaintPicture(dc, m_statePictures, static_cast<int>(state), centre);
        else if (state)
            PaintCheckBox(dc, centre, state - kUncheckedPicture, {.enabled = IsEnabled()});
        const bool selected = m_selected.Contains(node.item.hItem) && node.item.iSelectedImage >= 0;
        if (node.item.iImage >= 0)
            PaintPicture(dc, m_pictures, selected ? node.item.iSelectedImage : node.item.iImage,
                         {(columns.picture + columns.label) / 2, middle});
    }

    ItemTree m_tree;
    std::vector<TreeNode*> m_rows;
    TreeSelection m_selected{m_tree};
    HTREEITEM m_selection = nullptr; ///< That the keys go on from; may be of an item that is gone.
    HIMAGELIST m_pictures = nullptr;
    HIMAGELIST m_statePictures = nullptr;
    bool m_ownerDrawsItems = false;

    std::optional<POINT> m_pressed; ///< Where an item was pressed that may yet be dragged.
    bool m_selectsOnRelease = false;
    bool m_dragging = false;
    POINT m_dragPoint{};
    HTREEITEM m_dropTarget = nullptr;
    bool m_acceptsDrop = false;
};

} // namespace

WindowClass TreeViewClass() {
    return {WC_TREEVIEW, CS_DBLCLKS | kFieldBorder, ControlProcedure<TreeView>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform

HTREEITEM TreeView_InsertItem(HWND tree, const TVINSERTSTRUCTW& insertion) {
    return reinterpret_cast<HTREEITEM>(SendMessageW(tree, TVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(&insertion)));
}

HTREEITEM TreeView_InsertItemBefore(HWND tree, HTREEITEM sibling, const TVITEMW& item) {
    const HTREEITEM previous = TreeView_GetNextItem(tree, sibling, TVGN_PREVIOUS);
    return TreeView_InsertItem(
        tree, {TreeView_GetNextItem(tree, sibling, TVGN_PARENT), previous ? previous : TVI_FIRST, item});
}

HTREEITEM TreeView_GetNextItem(HWND tree, HTREEITEM item, WPARAM relation) {
    return reinterpret_cast<HTREEITEM>(SendMessageW(tree, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
}

TVITEMW TreeView_GetItem(HWND tree, HTREEITEM handle) {
    TVITEMW item{.hItem = handle};
    return SendMessageW(tree, TVM_GETITEM, 0, reinterpret_cast<LPARAM>(&item)) ? item : TVITEMW{};
}

BOOL TreeView_GetItemRect(HWND tree, HTREEITEM item, RECT* rect, BOOL textOnly) {
    Platform::TreeView::RectRequest request{item, {}};
    const LRESULT found = SendMessageW(tree, TVM_GETITEMRECT, textOnly, reinterpret_cast<LPARAM>(&request));
    *rect = request.rect;
    return found != 0;
}
