#include "api/controls/combo/VeskXTPControlComboBoxPersistanceGuard.h"

void VeskXTPControlComboBoxPersistanceGuard::Save(const CXTPControl& control) {
    VeskXTPControlPersistanceGuard::Save(control);
    const auto& box = static_cast<const VeskXTPControlComboBox&>(control);
    m_text = box.GetEditText();
    m_hint = box.GetEditHint();
    m_editable = box.IsEditable();
    m_dropDownWidth = box.GetList().GetWidth();
    m_dropDownCount = box.GetDropDownItemCount();
    m_itemHeight = box.GetItemHeight();
    m_selection = box.GetCurSel();
    m_drawers = box.GetDrawers();

    m_entries.clear();
    for (int index = 0; index < box.GetList().GetCount(); ++index)
        m_entries.push_back({box.GetList().GetItemText(index), box.GetItemData(index)});
}

void VeskXTPControlComboBoxPersistanceGuard::Restore(CXTPControl& control) const {
    VeskXTPControlPersistanceGuard::Restore(control);
    auto& box = static_cast<VeskXTPControlComboBox&>(control);
    box.SetComboStyle(m_editable);
    box.GetList().SetWidth(m_dropDownWidth);
    box.SetDropDownItemCount(m_dropDownCount);
    box.SetItemHeight(m_itemHeight);
    box.SetEditHint(m_hint);
    box.SetDrawers(m_drawers);
    for (const auto& entry : m_entries)
        box.InsertString(VeskXTPControlComboBox::kNoItem, entry);

    // In this order, since selecting shows the entry's own text.
    box.SetCurSel(m_selection);
    box.SetEditText(m_text);
}
