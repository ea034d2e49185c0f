#include "platform/windows/ListView.h"

#include "platform/windows/Cursors.h"
#include "platform/windows/EditControl.h"
#include "platform/windows/Input.h"
#include "platform/windows/Swipe.h"
#include "platform/windows/controls/ControlClasses.h"
#include "platform/windows/controls/lists/RowList.h"
#include "platform/windows/controls/lists/RowPictures.h"

namespace Platform {
namespace {

constexpr int kLeftMargin = 4;
constexpr int kTextMargin = 4;

/// From the editor of a label; wParam: whether the text is to be kept.
constexpr UINT kEndEditingMessage = WM_USER - 2;

class LabelEditor final : public WindowObject {
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        const bool ends = wParam == VK_RETURN || wParam == VK_ESCAPE;
        if (message == WM_GETDLGCODE && ends)
            return DLGC_WANTALLKEYS;
        if (message == WM_KEYDOWN && ends)
            return SendMessageW(GetParent(Handle()), kEndEditingMessage, wParam == VK_RETURN, 0);
        return WindowObject::OnMessage(message, wParam, lParam);
    }
};

class ListView final : public RowList {
public:
    using RowList::RowList;

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case LVM_INSERTITEM: return Insert(Pointee<LVITEMW>(lParam));
        case LVM_GETITEM: return GetItem(Pointee<LVITEMW>(lParam));
        case LVM_SETITEM: return SetItem(Pointee<LVITEMW>(lParam));
        case LVM_GETITEMCOUNT: return RowCount();
        case LVM_HITTEST: return HitTest(Pointee<LVHITTESTINFO>(lParam));
        case LVM_EDITLABELW: return reinterpret_cast<LRESULT>(BeginEditing(static_cast<int>(wParam)));
        case LVM_SETEXTENDEDLISTVIEWSTYLE: Show(m_hasCheckBoxes, (lParam & LVS_EX_CHECKBOXES) != 0); break;
        case LVM_SETIMAGELIST:
            RequestArranging();
            return reinterpret_cast<LRESULT>(std::exchange(m_pictures, reinterpret_cast<HIMAGELIST>(lParam)));
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: OnPress(PointFromLParam(lParam)); break;
        case WM_KEYDOWN: OnKey(wParam); break;
        case kEndEditingMessage: EndEditing(wParam); break;
        case WM_COMMAND:
            if (HIWORD(wParam) == EN_KILLFOCUS)
                EndEditing(true);
            break;
        case WM_VSCROLL:
        case WM_SWIPE:
        case WM_MOUSEWHEEL: EndEditing(true); break;
        }
        return RowList::OnMessage(message, wParam, lParam);
    }

private:
    int RowCount() const override { return static_cast<int>(m_items.size()); }
    int SelectedRow() const override { return m_selection; }
    std::wstring RowText(int row) const override { return m_items[row].text; }
    int RowHeight() const override { return std::max(RowList::RowHeight(), PictureRoom(m_pictures).cy); }
    int TextRight(int row) const override { return LabelLeft() + 2 * kTextMargin + TextWidth(m_items[row].text); }

    std::optional<bool> RowCheck(int row) const override {
        return m_hasCheckBoxes ? std::optional(CheckOf(m_items[row].state).value_or(false)) : std::nullopt;
    }

    int PictureLeft() const { return kLeftMargin + (m_hasCheckBoxes ? kCheckBoxRoom : 0); }
    int LabelLeft() const { return PictureLeft() + PictureRoom(m_pictures).cx; }
    UINT StateOf(int row) const {
        return (m_items[row].state & LVIS_STATEIMAGEMASK) | (row == m_selection ? LVIS_SELECTED : 0);
    }

    void ArrangeRows() override { SetContentSize({0, RowCount() * RowHeight()}); }

    int Insert(LVITEMW item) {
        EndEditing(true);
        item.iItem = std::clamp(item.iItem, 0, RowCount());
        m_items.insert(m_items.begin() + item.iItem, LVITEMW{});
        m_selection += m_selection >= item.iItem ? 1 : 0;
        RequestArranging();
        SetItem(item);
        return item.iItem;
    }

    bool GetItem(LVITEMW& item) const {
        const int row = item.iItem;
        if (!HasRow(row))
            return false;
        item = m_items[row];
        item.iItem = row;
        item.state = StateOf(row);
        return true;
    }

    bool SetItem(const LVITEMW& change) {
        if (!HasRow(change.iItem))
            return false;
        LVITEMW& item = m_items[change.iItem];
        item.text = change.mask & LVIF_TEXT ? change.text : item.text;
        item.iImage = change.mask & LVIF_IMAGE ? change.iImage : item.iImage;
        item.lParam = change.mask & LVIF_PARAM ? change.lParam : item.lParam;
        Repaint();
        if (change.mask & LVIF_STATE)
            SetState(change.iItem, change.state, change.stateMask);
        return true;
    }

    void SetState(int row, UINT bits, UINT mask) {
        NMLISTVIEW notice{{}, row, WithStateBits(StateOf(row), bits, mask), StateOf(row)};
        if (notice.uNewState == notice.uOldState)
            return;
        m_items[row].state = notice.uNewState;
        if ((notice.uNewState ^ notice.uOldState) & LVIS_SELECTED)
            m_selection = notice.uNewState & LVIS_SELECTED ? row : kNoRow;
        Repaint();
        SendNotify(LVN_ITEMCHANGED, notice.hdr);
    }

    void ChooseRow(int row) override {
        Arrange();
        RevealRow(row);
        SetState(row, LVIS_SELECTED, LVIS_SELECTED);
    }

    void Toggle(int row) {
        if (HasRow(row) && m_hasCheckBoxes)
            ListView_SetCheckState(m_window, row, !*RowCheck(row));
    }

    int HitTest(LVHITTESTINFO& hit) const {
        hit.iItem = RowAt(hit.pt);
        if (hit.iItem == kNoRow)
            hit.flags = LVHT_NOWHERE;
        else if (hit.pt.x >= LabelLeft())
            hit.flags = LVHT_ONITEMLABEL;
        else
            hit.flags = m_hasCheckBoxes && hit.pt.x < PictureLeft() ? LVHT_ONITEMSTATEICON : LVHT_ONITEMICON;
        return hit.iItem;
    }

    /// Like a check box's own text, a label that can't be edited switches its box.
    void OnPress(POINT point) {
        SetFocus(m_window);
        LVHITTESTINFO hit{point};
        if (HitTest(hit) != kNoRow)
            ChooseRow(hit.iItem);
        if (!SendNotify(NM_CLICK) && (hit.flags == LVHT_ONITEMSTATEICON || !(Style() & LVS_EDITLABELS)))
            Toggle(hit.iItem);
    }

    void OnKey(WPARAM key) {
        if (key == VK_SPACE)
            Toggle(m_selection);
        else if (key == VK_F2)
            BeginEditing(m_selection);
    }

    HWND BeginEditing(int row) {
        EndEditing(true);
        if (!HasRow(row) || !(Style() & LVS_EDITLABELS))
            return nullptr;
        ChooseRow(row);
        m_editor.Create(
            {.style = WS_CHILD | WS_BORDER, .parent = m_window, .baseClass = WC_EDIT}); // only the first time
        const HWND editor = m_editor.Handle();
        const RECT rect = RowRect(row);
        const int left = LabelLeft() - 2;
        SendMessageW(editor, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), FALSE);
        SetWindowPos(editor, HWND_TOP, left, rect.top, rect.right - left, Height(rect),
                     SWP_NOACTIVATE | SWP_SHOWWINDOW);
        SetWindowTextW(editor, m_items[row].text.c_str());
        SendMessageW(editor, EM_SETSEL, 0, -1);
        SetFocus(editor);
        m_editedRow = row;
        return editor;
    }

    /// Hiding the editor gives the focus back to the list.
    void EndEditing(bool keep) {
        const int row = std::exchange(m_editedRow, kNoRow);
        if (row == kNoRow)
            return;
        ShowWindow(m_editor.Handle(), SW_HIDE);
        NMLVDISPINFOW notice{{},
                             {.mask = keep ? LVIF_TEXT : 0,
                              .iItem = row,
                              .text = keep ? GetWindowTextW(m_editor.Handle()) : L"",
                              .lParam = m_items[row].lParam}};
        if (SendNotify(LVN_ENDLABELEDITW, notice.hdr))
            SetItem(notice.item);
    }

    void PaintRow(HDC dc, int row, const RECT& rect) override {
        const int middle = CentreOf(rect).y;
        PaintRowGround(dc, row, rect);
        if (const std::optional<bool> checked = RowCheck(row))
            PaintCheckBox(dc, {kLeftMargin + kCheckBoxRoom / 2, middle}, *checked ? BST_CHECKED : BST_UNCHECKED,
                          {.enabled = IsEnabled()});
        PaintPicture(dc, m_pictures, m_items[row].iImage, {(PictureLeft() + LabelLeft()) / 2, middle});
        PaintText(dc, m_items[row].text, {LabelLeft() + kTextMargin, rect.top, rect.right - kTextMargin, rect.bottom},
                  kRowText, TextColour(GetControlColours().text));
    }

    std::vector<LVITEMW> m_items;
    int m_selection = kNoRow;
    bool m_hasCheckBoxes = false;
    HIMAGELIST m_pictures = nullptr;
    LabelEditor m_editor;
    int m_editedRow = kNoRow;
};

} // namespace

WindowClass ListViewClass() {
    return {WC_LISTVIEW, CS_DBLCLKS | kFieldBorder, ControlProcedure<ListView>, LoadCursorW(nullptr, IDC_ARROW)};
}

} // namespace Platform

bool ListView_GetCheckState(HWND list, int row) {
    LVITEMW item{.iItem = row};
    SendMessageW(list, LVM_GETITEM, 0, reinterpret_cast<LPARAM>(&item));
    return Platform::CheckOf(item.state).value_or(false);
}

void ListView_SetCheckState(HWND list, int row, bool checked) {
    const UINT picture = checked ? Platform::kCheckedPicture : Platform::kUncheckedPicture;
    const LVITEMW item{LVIF_STATE, row, INDEXTOSTATEIMAGEMASK(picture), LVIS_STATEIMAGEMASK};
    SendMessageW(list, LVM_SETITEM, 0, reinterpret_cast<LPARAM>(&item));
}
