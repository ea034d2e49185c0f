#include "ui/frame/ribbon/VeskCheckBox.h"

VeskCheckBox::VeskCheckBox(BaseViewThreadContext* context)
    : CXTPControlPopup(ControlKind::CheckBox), m_context(context) {
    SetClosesMenus(false);
}

void VeskCheckBox::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlPopup::Copy(source, recursive);
    if (const auto* box = dynamic_cast<const VeskCheckBox*>(&source))
        m_context = box->m_context;
}
