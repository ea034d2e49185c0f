#include "platform/ribbon/CXTPControlPopup.h"

#include "platform/ribbon/CXTPPopupBar.h"

CXTPControlPopup::CXTPControlPopup(ControlKind kind)
    : CXTPControl(kind), m_popup(kind == ControlKind::Popup ? std::make_shared<CXTPPopupBar>() : nullptr) {}

CXTPControlPopup::~CXTPControlPopup() = default;

void CXTPControlPopup::SetCommandBar(std::shared_ptr<CXTPPopupBar> popup) {
    if (IsPoppedUp())
        GetParent()->ClosePopup();

    m_popup = std::move(popup);
    if (m_popup && !m_popup->GetCommandBars())
        m_popup->SetCommandBars(GetCommandBars());
    DelayLayout();
}

void CXTPControlPopup::Copy(const CXTPControl& source, bool recursive) {
    CXTPControl::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const CXTPControlPopup*>(&source))
        SetCommandBar(recursive && other->m_popup ? other->m_popup->Clone() : other->m_popup);
}
