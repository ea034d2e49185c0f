#include "platform/ribbon/CXTPRibbonGroup.h"

#include "platform/ribbon/CXTPPopupBar.h"
#include "platform/ribbon/CXTPRibbonBar.h"
#include "platform/ribbon/input/Navigation.h"
#include "platform/ribbon/layout/ClonePopups.h"
#include "platform/ribbon/paint/Captions.h"

using namespace Platform::Ribbon;

namespace {

/// The control at the index, if the keyboard can go there, or else the first to which it can.
void Focus(const CXTPControls& controls, int index) {
    const auto canFocus = [](const auto& control) { return control && control->IsVisible() && CanSelect(*control); };
    if (CXTPControl* control = controls.GetAt(index); canFocus(control))
        control->SetFocused(true);
    else if (const auto first = std::ranges::find_if(controls, canFocus); first != controls.end())
        (*first)->SetFocused(true);
}

} // namespace

CXTPRibbonGroup::CXTPRibbonGroup() {
    m_collapsedButton.Add(MakeCollapsedGroupButton(*this));
}

CXTPRibbonGroup::~CXTPRibbonGroup() = default;

void CXTPRibbonGroup::SetCaption(std::wstring caption) {
    CollapsedButton().SetCaption(WithoutMnemonic(caption));
    m_caption = std::move(caption);
}

void CXTPRibbonGroup::SetTag(std::wstring tag) {
    CollapsedButton().SetTag(tag);
    m_tag = std::move(tag);
}

UINT CXTPRibbonGroup::GetID() const {
    return CollapsedButton().GetID();
}

void CXTPRibbonGroup::SetID(UINT id) {
    CollapsedButton().SetID(id);
}

void CXTPRibbonGroup::SetVisible(bool visible) {
    if (std::exchange(m_visible, visible) != visible)
        DelayLayout();
}

void CXTPRibbonGroup::SetOptionsButton(CXTPControlPtr button) {
    m_options.RemoveAll();
    if (button)
        m_options.Add(std::move(button));
}

CXTPRibbonBar* CXTPRibbonGroup::GetRibbonBar() const {
    return m_tab ? m_tab->GetRibbonBar() : nullptr;
}

void CXTPRibbonGroup::BringIntoView(const CXTPControl* control) {
    CXTPRibbonBar* ribbon = GetRibbonBar();
    if (!ribbon)
        return;

    ribbon->SelectTab(*m_tab);
    ribbon->UpdateLayout();
    if (IsRectEmpty(&m_rect))
        return;

    const int index = control ? m_controls.IndexOf(*control) : -1;
    if (!m_collapsed)
        Focus(m_controls, index);
    else if (ribbon->OpenPopup(CollapsedButton()))
        Focus(CollapsedButton().GetCommandBar()->GetControls(), index);
}

void CXTPRibbonGroup::OnIdleUpdate() {
    m_controls.OnIdleUpdate();
    m_options.OnIdleUpdate();
    m_collapsedButton.OnIdleUpdate();
}

void CXTPRibbonGroup::SetBar(CXTPRibbonBar* bar) {
    m_collapsedButton.SetBar(bar);
    m_controls.SetBar(bar);
    m_options.SetBar(bar);
    m_rect = {};
}

void CXTPRibbonGroup::DelayLayout() const {
    CollapsedButton().DelayLayout();
}
