#include "platform/ribbon/CXTPControlComboBoxPopupBar.h"

#include "platform/ribbon/CXTPControlComboBox.h"
#include "platform/windows/Input.h"

CXTPControlComboBox* CXTPControlComboBoxPopupBar::GetComboBox() const {
    return dynamic_cast<CXTPControlComboBox*>(GetParentControl());
}

bool CXTPControlComboBoxPopupBar::OnKeyDown(UINT key) {
    CXTPControlComboBox* comboBox = GetComboBox();
    if (!comboBox)
        return CXTPPopupBar::OnKeyDown(key);

    switch (key) {
    case VK_ESCAPE: Close(); return true;
    case VK_TAB: Close(); return comboBox->GetParent()->OnKeyDown(key);
    case VK_RETURN: comboBox->Pick(GetCurSel()); return true;
    default: return false;
    }
}
