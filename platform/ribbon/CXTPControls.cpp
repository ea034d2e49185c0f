#include "platform/ribbon/CXTPControls.h"

#include "platform/ribbon/CXTPControlButton.h"
#include "platform/ribbon/input/Guarded.h"

#include <stdexcept>

CXTPControl& CXTPControls::AddButton(UINT id, std::wstring_view caption) {
    CXTPControl& button = Add(MakeControl<CXTPControlButton>());
    button.SetID(id);
    button.SetCaption(caption);
    return button;
}

bool CXTPControls::Remove(const CXTPControl& control) {
    const int index = IndexOf(control);
    if (index < 0)
        return false;

    const CXTPControlPtr removed = m_controls[index];
    m_controls.erase(m_controls.begin() + index);
    removed->OnRemoved();
    removed->SetParent(nullptr);
    return true;
}

void CXTPControls::RemoveAll() {
    while (!m_controls.empty())
        Remove(*m_controls.back());
}

CXTPControl* CXTPControls::GetAt(int index) const {
    return index >= 0 && index < GetCount() ? m_controls[index].get() : nullptr;
}

CXTPControl* CXTPControls::FindControl(UINT id) const {
    const auto found = std::ranges::find(m_controls, id, &CXTPControl::GetID);
    return found == m_controls.end() ? nullptr : found->get();
}

int CXTPControls::IndexOf(const CXTPControl& control) const {
    int index = GetCount() - 1;
    while (index >= 0 && m_controls[index].get() != &control)
        --index;
    return index;
}

void CXTPControls::SetBar(CXTPCommandBar* bar) {
    m_bar = bar;
    for (const CXTPControlPtr& control : m_controls)
        control->SetParent(bar);
}

void CXTPControls::OnIdleUpdate() {
    for (const CXTPControlPtr& control : std::vector(m_controls)) {
        if (std::exchange(control->m_isUpdating, true)) // what it asks waits in the loop
            continue;
        Platform::Ribbon::Guarded(control->GetCommandBars(), [&] { control->OnIdleUpdate(); });
        control->m_isUpdating = false;
    }
}

void CXTPControls::Insert(const CXTPControlPtr& control, int index) {
    if (!control || control->GetParent() || (!m_bar && IndexOf(*control) >= 0))
        throw std::invalid_argument("the control is null, or in a collection already");

    m_controls.insert(GetAt(index) ? m_controls.begin() + index : m_controls.end(), control);
    control->m_place = m_place;
    control->SetParent(m_bar);
}
