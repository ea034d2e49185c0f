#include "api/controls/combo/VeskXTPControlComboBox.h"

#include "api/controls/combo/OwnerDrawing.h"
#include "platform/ribbon/CXTPPaintManager.h"
#include "platform/windows/ListBox.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

VeskXTPControlComboBox::VeskXTPControlComboBox() {
    SetEditable(true);
    SetClosesMenus(false);
}

void VeskXTPControlComboBox::Copy(const CXTPControl& source, bool) {
    CXTPControlComboBox::Copy(source, false);
    if (const auto* other = dynamic_cast<const VeskXTPControlComboBox*>(&source)) {
        m_shared = other->m_shared;
        m_group = other->m_group;
    }
}

void VeskXTPControlComboBox::SetComboStyle(bool editable) {
    ForEachClone(*this, &CXTPControlComboBox::SetEditable, editable);
}

void VeskXTPControlComboBox::SetTextOfAllCopies(const std::wstring& text) {
    ForEachClone(*this, &CXTPControlEdit::SetEditText, text);
}

// The list

int VeskXTPControlComboBox::InsertString(int index, Entry entry) {
    index = GetList().InsertString(index, entry.text);
    if (index >= 0)
        m_shared->itemData.insert(m_shared->itemData.begin() + index, std::move(entry.data));
    return index;
}

void VeskXTPControlComboBox::DeleteString(int index) {
    if (!HasItem(index))
        return;

    const bool wasSelected = index == GetCurSel();
    GetList().DeleteString(index);
    m_shared->itemData.erase(m_shared->itemData.begin() + index);
    if (wasSelected)
        ClearTextOfLostSelection();
}

void VeskXTPControlComboBox::ResetContent() {
    GetList().ResetContent();
    m_shared->itemData.clear();
    ClearTextOfLostSelection();
}

void VeskXTPControlComboBox::ClearTextOfLostSelection() {
    if (!IsEditable())
        SetTextOfAllCopies({});
}

Variant VeskXTPControlComboBox::GetItemData(int index) const {
    return HasItem(index) ? m_shared->itemData[index] : Variant();
}

int VeskXTPControlComboBox::SendToList(UINT message, WPARAM wParam, LPARAM lParam) const {
    return static_cast<int>(SendMessageW(GetList().GetListBox(), message, wParam, lParam));
}

int VeskXTPControlComboBox::FindString(int start, const std::wstring& text) const {
    return SendToList(LB_FINDSTRING, start, reinterpret_cast<LPARAM>(text.c_str()));
}

int VeskXTPControlComboBox::FindStringExact(int start, const std::wstring& text) const {
    return SendToList(LB_FINDSTRINGEXACT, start, reinterpret_cast<LPARAM>(text.c_str()));
}

int VeskXTPControlComboBox::GetItemHeight() const {
    return SendToList(LB_GETITEMHEIGHT);
}

void VeskXTPControlComboBox::SetItemHeight(int height) {
    SendToList(LB_SETITEMHEIGHT, 0, LOWORD(height));
    GetList().DelayLayout();
}

bool VeskXTPControlComboBox::ShowDropDown(bool open) {
    if (!GetParent())
        return false;
    return open ? GetParent()->OpenPopup(*this) : IsPoppedUp() && GetParent()->ClosePopup();
}

// What the user does

void VeskXTPControlComboBox::OnEditChanged() {
    const CXTPControlPtr alive = shared_from_this();
    CXTPControlComboBox::OnEditChanged();
    SetTextOfAllCopies(GetEditText());
    if (m_shared->sink)
        m_shared->sink->FireEditChanged();
}

void VeskXTPControlComboBox::OnSelChanged() {
    const CXTPControlPtr alive = shared_from_this();
    CXTPControlComboBox::OnSelChanged();
    SetTextOfAllCopies(GetEditText());
    ForEachClone(*this, &CXTPControl::Redraw);
    if (m_shared->sink)
        m_shared->sink->FireSelChanged();
}

bool VeskXTPControlComboBox::OnSetPopup(bool open) {
    const CXTPControlPtr alive = shared_from_this();
    if (!(open ? OpenList() : CXTPControlComboBox::OnSetPopup(false)))
        return false;
    if (m_shared->sink)
        m_shared->sink->FireDropDownState(open);
    return true;
}

bool VeskXTPControlComboBox::OpenList() {
    const int selection = GetCurSel();
    const bool opened = CXTPControlComboBox::OnSetPopup(true);

    // The toolkit silently selects an entry that was typed in full. It is only highlighted here, so that picking it is
    // a change of which the plug-in hears.
    if (const int typed = GetCurSel(); typed != selection) {
        GetList().UpdateLayout();
        GetList().SetCurSel(selection);
        SendToList(LB_SETCURSEL, typed);
    }
    return opened;
}

KeyResult VeskXTPControlComboBox::OnHookKeyDown(UINT key, LPARAM keyData) {
    const CXTPControlPtr alive = shared_from_this();
    const bool handled = m_shared->sink && m_shared->sink->FireKeyDown(key);
    // The plug-in may have taken the control off its bar.
    if (handled || !GetParent() || (!IsPoppedUp() && SearchOnEnter(key)))
        return KeyResult::Handled;
    return CXTPControlComboBox::OnHookKeyDown(key, keyData);
}

// Drawing

void VeskXTPControlComboBox::SetDrawers(Drawers drawers) {
    m_shared->drawers = std::move(drawers);
    ForEachClone(*this, &CXTPControl::Redraw);
}

void VeskXTPControlComboBox::DrawEditArea(HDC dc, const RECT& rect) const {
    if (const auto& drawer = GetDrawers().editArea)
        DrawEditAreaBy(*drawer.Get(), dc, GetParent()->GetPaintManager().GetFont(), rect, GetCurSel());
    else
        CXTPControlComboBox::DrawEditArea(dc, rect);
}

void VeskXTPControlComboBox::DrawItem(const DRAWITEMSTRUCT& item) const {
    const int index = static_cast<int>(item.itemID);
    if (const auto& drawer = GetDrawers().listBoxItem; drawer && HasItem(index))
        DrawItemBy(*drawer.Get(), item, GetItemData(index));
    else
        CXTPControlComboBox::DrawItem(item);
}
