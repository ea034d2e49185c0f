#include "api/controls/fields/VeskXTPControlEdit.h"

#include "platform/windows/Input.h"
#include "ui/frame/ribbon/RibbonControlCloneController.h"

bool SearchingPluginField::SearchOnEnter(UINT key) const {
    if (key != VK_RETURN || !m_group)
        return false;
    if (m_group->IsSearchEnabled())
        m_group->DoSearch();
    return true;
}

void VeskXTPControlEdit::SetEventSink(Private::IVeskXTPControlEditInternal* sink) {
    ForEachClone(*this, [&](VeskXTPControlEdit& member) { member.m_sink = sink; });
}

void VeskXTPControlEdit::Copy(const CXTPControl& source, bool recursive) {
    CXTPControlEdit::Copy(source, recursive);
    if (const auto* other = dynamic_cast<const VeskXTPControlEdit*>(&source)) {
        m_sink = other->m_sink;
        m_group = other->m_group;
    }
}

void VeskXTPControlEdit::OnEditChanged() {
    const CXTPControlPtr alive = shared_from_this();
    ForEachClone(*this, &CXTPControlEdit::SetEditText, GetEditText());
    if (m_sink)
        m_sink->FireEditChanged();
}

KeyResult VeskXTPControlEdit::OnHookKeyDown(UINT key, LPARAM keyData) {
    const CXTPControlPtr alive = shared_from_this();
    const bool handled = m_sink && m_sink->FireKeyDown(key);
    // The plug-in may have taken the control off its bar.
    if (handled || !GetParent() || SearchOnEnter(key))
        return KeyResult::Handled;
    return CXTPControlEdit::OnHookKeyDown(key, keyData);
}
